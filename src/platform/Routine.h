#pragma once

#include <coroutine>
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/FrameLoop.h"

namespace Kavrel::Orvo {

struct RunningRoutine;

// A task on the main thread that takes several frames: a function that returns Routine and waits with co_await.
//
//   Routine Page::FadeOut() {
//     for (Opacity = 1; Opacity > 0; Opacity -= 0.1) co_await NextFrame();
//     co_await Seconds(0.5);
//     co_await Until([this] { return IsSaved; });
//     co_await CloseSidebars();  // another routine: continues when it has ended
//   }
//
// It does not run until Routines::Start. Pass parameters by value. Write a function, not a lambda: the captures of a
// lambda are destroyed before the second step. A co_await expression must not create a lambda that captures objects by
// value, nor a brace-initialised object: g++ 12 destroys such temporaries twice. Store them in a variable first.
class [[nodiscard]] Routine {
 public:
  struct promise_type;
  using Frame = std::coroutine_handle<promise_type>;

  struct End {
    bool await_ready() const noexcept { return false; }
    std::coroutine_handle<> await_suspend(Frame frame) const noexcept;
    void await_resume() const noexcept {}
  };
  struct promise_type {
    Routine get_return_object() { return Routine(Frame::from_promise(*this)); }
    std::suspend_always initial_suspend() const noexcept { return {}; }
    End final_suspend() const noexcept { return {}; }
    void return_void() const {}
    void unhandled_exception() { Error = std::current_exception(); }

    RunningRoutine* Run = nullptr;
    Frame Caller;  // the routine that waits for this one
    std::exception_ptr Error;
  };

  Routine() = default;
  Routine(Routine&& other) noexcept : m_Frame(std::exchange(other.m_Frame, nullptr)) {}
  Routine& operator=(Routine&& other) noexcept {
    std::swap(m_Frame, other.m_Frame);
    return *this;
  }
  ~Routine() {
    if (m_Frame) m_Frame.destroy();
  }

  bool await_ready() const { return false; }
  Frame await_suspend(Frame caller) const;
  void await_resume() const {
    if (m_Frame.promise().Error) std::rethrow_exception(m_Frame.promise().Error);
  }

 private:
  friend RunningRoutine;
  explicit Routine(Frame frame) : m_Frame(frame) {}

  Frame m_Frame;
};

// What a routine waits for. Each wait lasts until the next frame at least, except EndOfFrame.
struct RoutineWait {
  enum class Kind { Frame, EndOfFrame, Seconds, Condition } For;
  double Duration = 0;
  std::function<bool()> Condition = {};

  bool await_ready() const { return false; }
  void await_suspend(Routine::Frame frame);
  void await_resume() const {}
};
inline RoutineWait NextFrame() { return {RoutineWait::Kind::Frame}; }
// After everything else of this frame; of the next one, when no frame is running or this one is ending.
inline RoutineWait EndOfFrame() { return {RoutineWait::Kind::EndOfFrame}; }
// In the loop's time.
inline RoutineWait Seconds(double duration) { return {RoutineWait::Kind::Seconds, duration}; }
// Tested once a frame.
template <class F>
RoutineWait Until(F condition) {
  static_assert(std::is_trivially_destructible_v<F>, "Capture `this` or references only; see Routine.");
  return {RoutineWait::Kind::Condition, 0, condition};
}

// The running routines of one object, which has this as its last member: its destruction stops them at the point where
// they wait. A routine that stops itself or destroys that object continues until its next wait. An exception ends the
// routine and is reported by the loop's ActionFailed.
class Routines {
 public:
  using Handle = std::uint64_t;

  explicit Routines(FrameLoop& loop) : m_Loop(loop) {}
  ~Routines() { StopAll(); }
  Routines(Routines const&) = delete;
  Routines& operator=(Routines const&) = delete;

  // Runs the first step, up to the first wait, before it returns.
  Handle Start(Routine routine);
  // Does nothing for a routine that has ended; 0 is never a routine.
  void Stop(Handle handle);
  void StopAll();
  bool IsRunning(Handle handle) const;

 private:
  FrameLoop& m_Loop;
  Handle m_Last = 0;
  std::vector<std::pair<Handle, std::shared_ptr<RunningRoutine>>> m_Running;
};

}  // namespace Kavrel::Orvo
