#pragma once

#include <QThreadPool>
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

  explicit ThreadHelper(FrameLoop& frames) : m_Frames(frames) { m_Pool.setMaxThreadCount(MaxThreads); }
  ~ThreadHelper() {
    m_Pool.clear();
    m_Pool.waitForDone();
  }

  template <class Work>
  void RunAsync(Work work) {
    m_Pool.start([work = std::move(work)]() mutable {
      try {
        work();
      } catch (...) {
        Log::Exception("ThreadHelper", std::current_exception());
      }
    });
  }

  // Calls `then` with the result on the main thread, in a later frame; never if the work has thrown an exception.
  template <class Work, class Then>
  void RunAsync(Work work, Then then) {
    RunAsync([this, work = std::move(work), then = std::move(then)]() mutable {
      auto const result = std::make_shared<std::invoke_result_t<Work>>(work());
      m_Frames.Queue([result, then = std::move(then)]() mutable { then(std::move(*result)); });
    });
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
  FrameLoop& m_Frames;
  QThreadPool m_Pool;
};

}  // namespace Kavrel::Orvo
