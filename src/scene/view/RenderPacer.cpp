#include "scene/view/RenderPacer.h"

#include <QDeadlineTimer>
#include <QQuickWindow>
#include <QThread>

namespace Kavrel::Orvo {

RenderPacer& RenderPacer::Of(QQuickWindow& window) {
  auto* const pacer = window.findChild<RenderPacer*>({}, Qt::FindDirectChildrenOnly);
  return pacer ? *pacer : *new RenderPacer(window);
}

RenderPacer::RenderPacer(QQuickWindow& window) : QObject(&window) {
  // The limit keeps the window alive if a frame never reports its end.
  constexpr int longestFrameMs = 20'000;
  auto const begin = [this] { m_BusyUntil = QDeadlineTimer(longestFrameMs).deadline(); };
  auto const end = [this] { m_BusyUntil = 0; };
  connect(&window, &QQuickWindow::beforeFrameBegin, this, begin, Qt::DirectConnection);
  connect(&window, &QQuickWindow::afterFrameEnd, this, end, Qt::DirectConnection);
  window.installEventFilter(this);
}

bool RenderPacer::IsBusy() const { return QDeadlineTimer::current().deadline() < m_BusyUntil; }

void RenderPacer::WaitUntilIdle() const {
  while (IsBusy()) QThread::msleep(1);
}

bool RenderPacer::eventFilter(QObject* window, QEvent* event) {
  if (event->type() != QEvent::UpdateRequest || !IsBusy()) return false;
  static_cast<QQuickWindow*>(window)->requestUpdate();  // comes again in a few milliseconds
  return true;
}

}  // namespace Kavrel::Orvo
