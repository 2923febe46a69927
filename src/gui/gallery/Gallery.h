#pragma once

#include <QImage>
#include <QQmlEngine>
#include <QStringList>

#include "gui/framework/Frame.h"

namespace Kavrel::Orvo {

class Gallery {
 public:
  Gallery();

  static QStringList Pages();
  // The page as it looks on the display unit.
  QImage Picture(QString const& page);

  QQmlEngine& Engine() { return m_Engine; }

 private:
  Frame m_Frame;
  QQmlEngine m_Engine;
};

}  // namespace Kavrel::Orvo
