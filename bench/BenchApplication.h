#pragma once

#include <malloc.h>

#include <QDeadlineTimer>
#include <QElapsedTimer>
#include <QGuiApplication>
#include <QQmlApplicationEngine>
#include <QQuickWindow>
#include <QTemporaryDir>
#include <cstdio>
#include <ctime>

#include "app/MainApplication.h"
#include "app/RootWindow.h"

namespace Kavrel::Orvo {

// The whole application in its window, on an empty data folder.
class BenchApplication {
  // As in main.cpp.
  bool const m_SavesMemory =
      mallopt(M_ARENA_MAX, 2) && mallopt(M_MMAP_THRESHOLD, 8 << 20) && mallopt(M_TRIM_THRESHOLD, 8 << 20);
  QGuiApplication const m_Qt;
  QTemporaryDir const m_Folder;
  Clock const m_Clock;
  Host m_Host;
  FrameLoop m_Frames{m_Clock};

 public:
  BenchApplication(int& argc, char** argv, bool withTestDevices = false)
      : m_Qt(argc, argv), Application(m_Clock, m_Host, m_Frames, m_Folder.path(), withTestDevices) {
    Application.Frame.ProvideTo(m_Engine);
    Application.Dialogs.ProvideTo(m_Engine);
    Application.Start();
    m_Frames.Start();
    OpenRootWindow(m_Engine);
  }
  // Before the views are destroyed.
  ~BenchApplication() { Application.Shutdown(); }

  QQuickWindow& Window() const { return dynamic_cast<QQuickWindow&>(*m_Engine.rootObjects().value(0)); }
  double Seconds() const { return m_Clock.Seconds(); }

  // Starts a new measurement.
  template <class Program>
  Program& Open(ProgramType type) {
    Application.Sessions.StartSession(type);
    Application.Programs.LoadProgram(type);
    return dynamic_cast<Program&>(*Application.Programs.Running());
  }

  MainApplication Application;

 private:
  QQmlApplicationEngine m_Engine;
};

// Runs the event loop. As in the real one, objects that are to be deleted later are deleted.
inline void RunUntil(std::function<bool()> const& condition) {
  while (!condition()) {
    QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  }
}

inline void RunFor(double seconds) {
  RunUntil([end = QDeadlineTimer(qRound(seconds * 1000))] { return end.hasExpired(); });
}

inline void RunUntilDrawn(QQuickWindow const& window) {
  bool isDrawn = false;
  QObject const listener;
  QObject::connect(&window, &QQuickWindow::frameSwapped, &listener, [&] { isDrawn = true; });
  RunUntil([&] { return isDrawn; });
}

// Processor time of the calling thread. Unlike the clock, it does not count other work on the machine.
inline double ThreadSeconds() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

}  // namespace Kavrel::Orvo
