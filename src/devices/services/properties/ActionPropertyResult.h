#pragma once

#include <functional>
#include <memory>
#include <utility>

namespace Kavrel::Orvo {

// The outcome of a command to a device: `laser.Point.Activate().OnFailure(…)`. The device answers on a later turn of
// the main thread, so callbacks are registered in time. One callback of each kind; they are called at most once, and
// never for a command that sends nothing. Copies refer to the same command.
class ActionPropertyResult {
 public:
  using Callback = std::function<void()>;

  // The command ends when so many writes are answered. It fails if one of them fails.
  explicit ActionPropertyResult(std::size_t writes = 0) : m_State(std::make_shared<State>(State{writes})) {}

  ActionPropertyResult& OnSuccess(Callback action) { return m_State->OnSuccess = std::move(action), *this; }
  ActionPropertyResult& OnFailure(Callback action) { return m_State->OnFailure = std::move(action), *this; }
  // Called in both cases, after the callback above.
  ActionPropertyResult& OnResponse(Callback action) { return m_State->OnResponse = std::move(action), *this; }

  // The device has yet to answer.
  bool IsPending() const { return m_State->Writes > 0; }

  void Answer(bool isAccepted) {
    m_State->HasFailed |= !isAccepted;
    if (--m_State->Writes > 0) return;
    State const done = std::exchange(*m_State, {});
    if (auto const& action = done.HasFailed ? done.OnFailure : done.OnSuccess) action();
    if (done.OnResponse) done.OnResponse();
  }

 private:
  struct State {
    std::size_t Writes = 0;
    bool HasFailed = false;
    Callback OnSuccess{}, OnFailure{}, OnResponse{};
  };
  std::shared_ptr<State> m_State;
};

}  // namespace Kavrel::Orvo
