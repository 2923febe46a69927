#pragma once

#include <QStringList>

#include "foundation/NotifyPropertyChangedBase.h"
#include "gui/framework/ForViews.h"

namespace Kavrel::Orvo {

// The newest lines of a log, numbered, to be watched on the screen.
class GUILogger : public NotifyPropertyChangedBase {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED_READONLY(QString, Text)

 public:
  explicit GUILogger(int maxNumItems) : m_MaxNumItems(maxNumItems) {}

  void Log(QString const& text) {
    m_Lines << QString::number(++m_ItemNr) + " : " + text;
    if (m_Lines.size() > m_MaxNumItems) m_Lines.removeFirst();
    SetText(m_Lines.join('\n'));
  }

 private:
  int const m_MaxNumItems;
  int m_ItemNr = 0;
  QStringList m_Lines;
};

}  // namespace Kavrel::Orvo
