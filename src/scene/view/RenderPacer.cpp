#include "scene/view/RenderPacer.h"

#include <QDeadlineTimer>
#include <QQuickWindow>

namespace Kavrel::Orvo {

void RenderPacer::InstallOn(QQuickWindow& window) {
  if (!window.findChild<RenderPacer*>({}, Qt::FindDirectChildrenOnly)) new RenderPacer(window);
}

RenderPacer::RenderPacer(QQuickWindow& window) : QObject(&window) {
  // The limit keeps the window alive if a frame never reports its end.
  constexpr int longestFrameMs = 2000;
  auto const begin = [this] { m_BusyUntil = QDeadlineTimer(longestFrameMs).deadline(); };
  auto const end = [this] { m_BusyUntil = 0; };
  connect(&window, &QQuickWindow::beforeFrameBegin, this, begin, Qt::DirectConnection);
  connect(&window, &QQuickWindow::afterFrameEnd, this, end, Qt::DirectConnection);
  window.installEventFilter(this);
}

bool RenderPacer::eventFilter(QObject* window, QEvent* event) {
  if (event->type() != QEvent::UpdateRequest || QDeadlineTimer::current().deadline() >= m_BusyUntil) return false;
  static_cast<QQuickWindow*>(window)->requestUpdate();  // comes again in a few milliseconds
  return true;
}

}  // namespace Kavrel::Orvo
