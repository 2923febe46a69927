#pragma once

#include <QThreadPool>
#include <atomic>
#include <memory>
#include <type_traits>
#include <utility>

#include "foundation/Log.h"
#include "platform/Routine.h"

namespace Kavrel::Orvo {

// Runs work off the main thread: at most eight actions at once, the others wait. Errors are logged. The destructor
// waits for running actions and drops waiting ones. Use FrameLoop::Queue to get back to the main thread.
class ThreadHelper {
 public:
  static constexpr int MaxThreads = 8;

  explicit ThreadHelper(FrameLoop& frames) : m_Frames(frames) {
    m_Pool.setMaxThreadCount(MaxThreads);
    m_PatientPool.setMaxThreadCount(MaxThreads / 2);
    m_PatientPool.setThreadPriority(QThread::LowPriority);
  }
  ~ThreadHelper() {
    for (QThreadPool* const pool : {&m_Pool, &m_PatientPool}) pool->clear();
    for (QThreadPool* const pool : {&m_Pool, &m_PatientPool}) pool->waitForDone();
  }

  template <class Work>
  void RunAsync(Work work) {
    Start(m_Pool, std::move(work));
  }

  // Calls `then` with the result on the main thread, in a later frame; never if the work has thrown an exception.
  template <class Work, class Then>
  void RunAsync(Work work, Then then) {
    RunAsync(WithResult(std::move(work), std::move(then)));
  }

  // The same for what can wait, such as the thumbnails of a long list: it never holds up the above. The newest comes
  // first, since the user has scrolled to it. Work that has not begun when `wanted` is destroyed is dropped.
  template <class Work, class Then>
  void RunPatiently(std::weak_ptr<void const> wanted, Work work, Then then) {
    auto unlessDropped = [wanted = std::move(wanted), work = WithResult(std::move(work), std::move(then))]() mutable {
      if (!wanted.expired()) work();
    };
    Start(m_PatientPool, std::move(unlessDropped), ++m_LastPatient);
  }

  // For routines: ends when the work has ended, with its exception if it failed.
  //   Routine reading = threads.Finish(read);
  //   co_await reading;
  Routine Finish(std::function<void()> work) {
    struct State {
      bool HasEnded = false;
      std::exception_ptr Error;
    };
    auto const state = std::make_shared<State>();
    auto const run = [work = std::move(work)]() -> std::exception_ptr {
      try {
        work();
        return nullptr;
      } catch (...) {
        return std::current_exception();
      }
    };
    RunAsync(run, [state](std::exception_ptr error) { state->HasEnded = true, state->Error = std::move(error); });
    co_await Until([&state] { return state->HasEnded; });
    if (state->Error) std::rethrow_exception(state->Error);
  }

 private:
  template <class Work>
  static void Start(QThreadPool& pool, Work work, int priority = 0) {
    auto run = [work = std::move(work)]() mutable {
      try {
        work();
      } catch (...) {
        Log::Exception("ThreadHelper", std::current_exception());
      }
    };
    pool.start(std::move(run), priority);
  }

  template <class Work, class Then>
  auto WithResult(Work work, Then then) {
    return [this, work = std::move(work), then = std::move(then)]() mutable {
      auto const result = std::make_shared<std::invoke_result_t<Work>>(work());
      m_Frames.Queue([result, then = std::move(then)]() mutable { then(std::move(*result)); });
    };
  }

  FrameLoop& m_Frames;
  QThreadPool m_Pool;
  QThreadPool m_PatientPool;
  std::atomic<int> m_LastPatient = 0;
};

}  // namespace Kavrel::Orvo
