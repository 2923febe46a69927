#pragma once

#include <QBasicTimer>
#include <QObject>
#include <atomic>
#include <memory>

class QQuickWindow;

namespace Kavrel::Orvo {

// To start a frame, Qt makes the main thread wait until the render thread has finished the last one. A 3D frame can
// take longer than a tick of the frame loop, so this puts off the window's next frame until the render thread is free.
class RenderPacer : public QObject {
  Q_OBJECT

 public:
  // The window owns its one pacer.
  static RenderPacer& Of(QQuickWindow& window);

  // Returns when no frame is being drawn. The next one starts from the main thread's event loop.
  void WaitUntilIdle() const;

 protected:
  bool eventFilter(QObject* window, QEvent* event) override;
  void timerEvent(QTimerEvent* event) override;

 private:
  explicit RenderPacer(QQuickWindow& window);

  bool IsBusy() const;

  QBasicTimer m_Retry;
  // A QDeadlineTimer's deadline; written by the render thread.
  std::shared_ptr<std::atomic<qint64>> const m_BusyUntil = std::make_shared<std::atomic<qint64>>(0);
};

}  // namespace Kavrel::Orvo
