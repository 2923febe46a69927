#pragma once

#include <gtest/gtest.h>

#include <QQmlComponent>
#include <QQuickItem>
#include <QQuickWindow>
#include <memory>

#include "gui/framework/Frame.h"

namespace Kavrel::Orvo {

// A frame with an engine, for tests that show small views.
class FrameFixture : public testing::Test {
 protected:
  explicit FrameFixture(QHash<QString, QString> texts = {}) : m_Lexicon(std::move(texts)) {
    m_Frame.ProvideTo(m_Engine);
    m_Window.resize(1280, 800);
  }
  // Views that are still to be deleted would keep the types of their engine, and Qt 6.8 would take these for the types
  // of the next one: its "as" would be null.
  ~FrameFixture() override { QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); }

  std::unique_ptr<QQuickItem> Make(QByteArray const& view) {
    QQmlComponent component(&m_Engine);
    component.setData("import QtQuick\nimport Orvo.Framework\n" + view, QUrl());
    std::unique_ptr<QQuickItem> item(qobject_cast<QQuickItem*>(component.create()));
    EXPECT_TRUE(item) << component.errorString().toStdString();
    return item;
  }
  std::unique_ptr<QQuickItem> Show(QByteArray const& view) {
    auto item = Make(view);
    item->setParentItem(m_Window.contentItem());
    return item;
  }
  static QQuickItem* Named(std::unique_ptr<QQuickItem> const& root, QString const& name) {
    return root->objectName() == name ? root.get() : root->findChild<QQuickItem*>(name);
  }

  ManualClock m_Clock;
  FrameLoop m_Frames{m_Clock};
  TestLexicon m_Lexicon;
  UnitAndResolutionHandler m_Units;
  Frame m_Frame{m_Lexicon, m_Units, m_Frames};
  QQmlEngine m_Engine;
  QQuickWindow m_Window;
};

}  // namespace Kavrel::Orvo
