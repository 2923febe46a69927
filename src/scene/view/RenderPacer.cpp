#include "scene/view/RenderPacer.h"

#include <QDeadlineTimer>
#include <QQuickWindow>
#include <QRunnable>
#include <QThread>

namespace Kavrel::Orvo {
namespace {

// Qt deletes a job when it has run, and also when the window can no longer run it.
class FrameEnd : public QRunnable {
 public:
  explicit FrameEnd(std::shared_ptr<std::atomic<qint64>> busyUntil) : m_BusyUntil(std::move(busyUntil)) {}
  ~FrameEnd() override { *m_BusyUntil = 0; }
  void run() override {}

 private:
  std::shared_ptr<std::atomic<qint64>> const m_BusyUntil;
};

}  // namespace

RenderPacer& RenderPacer::Of(QQuickWindow& window) {
  auto* const pacer = window.findChild<RenderPacer*>({}, Qt::FindDirectChildrenOnly);
  return pacer ? *pacer : *new RenderPacer(window);
}

RenderPacer::RenderPacer(QQuickWindow& window) : QObject(&window) {
  // The limit keeps the window alive if a frame never reports its end.
  constexpr int longestFrameMs = 20'000;
  auto const begin = [this] { *m_BusyUntil = QDeadlineTimer(longestFrameMs).deadline(); };
  // A View3D still uses its scene when it receives this signal, so the frame ends after all its receivers.
  auto const end = [this, &window] { window.scheduleRenderJob(new FrameEnd(m_BusyUntil), QQuickWindow::NoStage); };
  connect(&window, &QQuickWindow::beforeFrameBegin, this, begin, Qt::DirectConnection);
  connect(&window, &QQuickWindow::afterFrameEnd, this, end, Qt::DirectConnection);
  window.installEventFilter(this);
}

bool RenderPacer::IsBusy() const { return QDeadlineTimer::current().deadline() < *m_BusyUntil; }

void RenderPacer::WaitUntilIdle() const {
  while (IsBusy()) QThread::msleep(1);
}

bool RenderPacer::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::UpdateRequest || !IsBusy()) return false;
  // On X11 a request takes 5 ms, but on Wayland it would return at once.
  if (!m_Retry.isActive()) m_Retry.start(1, this);
  return true;
}

void RenderPacer::timerEvent(QTimerEvent*) {
  m_Retry.stop();
  static_cast<QQuickWindow*>(parent())->requestUpdate();
}

}  // namespace Kavrel::Orvo
