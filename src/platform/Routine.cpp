#include "platform/Routine.h"

#include <algorithm>

namespace Kavrel::Orvo {

struct RunningRoutine : std::enable_shared_from_this<RunningRoutine> {
  RunningRoutine(FrameLoop& loop, Routine routine) : Loop(loop), Root(std::move(routine)), Innermost(Root.m_Frame) {
    Innermost.promise().Run = this;
  }

  void Begin() {
    OnFrame = Loop.Frame.Subscribe([this] { Check(); });
    Resume();
  }

  void Check() {
    auto const self = shared_from_this();
    if (Loop.FrameCount() == Since) return;
    try {
      if (IsDue && !IsDue()) return;
    } catch (...) {
      Stop();
      throw;
    }
    if (!IsStopped) Resume();
  }

  // Runs the innermost routine to its next wait. A running coroutine frame must not be destroyed, so Stop defers that
  // to here.
  void Resume() {
    auto const self = shared_from_this();
    IsDue = nullptr;
    IsRunning = true;
    Innermost.resume();
    IsRunning = false;
    if (Root.m_Frame.done()) {
      auto const error = Root.m_Frame.promise().Error;
      Stop();
      if (error) Loop.ActionFailed(error);
    } else if (IsStopped) {
      Stop();
    }
  }

  void Stop() {
    IsStopped = true;
    OnFrame.Reset();
    if (!IsRunning) Root = Routine();
  }

  void Wait(RoutineWait& wait) {
    Since = Loop.FrameCount();
    switch (wait.For) {
      case RoutineWait::Kind::Frame:
        break;
      case RoutineWait::Kind::Seconds:
        IsDue = [this, due = Loop.Time() + wait.Duration] { return Loop.Time() >= due; };
        break;
      case RoutineWait::Kind::Condition:
        IsDue = std::move(wait.Condition);
        break;
      case RoutineWait::Kind::EndOfFrame:
        IsDue = [] { return false; };
        Loop.QueueLate([run = weak_from_this()] {
          if (auto const self = run.lock(); self && !self->IsStopped) self->Resume();
        });
        break;
    }
  }

  FrameLoop& Loop;
  Routine Root;
  Routine::Frame Innermost;
  std::uint64_t Since = 0;
  std::function<bool()> IsDue;
  Subscription OnFrame;
  bool IsRunning = false;
  bool IsStopped = false;
};

std::coroutine_handle<> Routine::End::await_suspend(Frame frame) const noexcept {
  auto const caller = frame.promise().Caller;
  if (!caller) return std::noop_coroutine();
  frame.promise().Run->Innermost = caller;
  return caller;
}

Routine::Frame Routine::await_suspend(Frame caller) const {
  m_Frame.promise().Caller = caller;
  m_Frame.promise().Run = caller.promise().Run;
  m_Frame.promise().Run->Innermost = m_Frame;
  return m_Frame;
}

void RoutineWait::await_suspend(Routine::Frame frame) { frame.promise().Run->Wait(*this); }

Routines::Handle Routines::Start(Routine routine) {
  std::erase_if(m_Running, [](auto const& entry) { return entry.second->IsStopped; });
  auto const run = std::make_shared<RunningRoutine>(m_Loop, std::move(routine));
  Handle const handle = ++m_Last;
  m_Running.emplace_back(handle, run);
  run->Begin();
  return handle;
}

void Routines::Stop(Handle handle) {
  auto const found = std::ranges::find(m_Running, handle, [](auto const& entry) { return entry.first; });
  if (found == m_Running.end()) return;
  auto const run = found->second;
  m_Running.erase(found);
  run->Stop();
}

void Routines::StopAll() {
  for (auto const& [handle, run] : std::exchange(m_Running, {})) run->Stop();
}

bool Routines::IsRunning(Handle handle) const {
  return std::ranges::any_of(m_Running,
                             [&](auto const& entry) { return entry.first == handle && !entry.second->IsStopped; });
}

}  // namespace Kavrel::Orvo
