// The steps at which programs resume.
#include "foundation/Log.h"
#include "persistence/session/SessionManager.h"
#include "platform/Files.h"

namespace Kavrel::Orvo {

std::unique_ptr<SessionState>& SessionManager::States() {
  if (m_States) return m_States;
  try {
    if (QFile::exists(StatesPath())) {
      m_States = std::make_unique<SessionState>(FromXml<SessionState>(ReadFile(StatesPath(), 1 << 20)));
    }
  } catch (std::exception const& exception) {
    Log::Exception("SessionManager", exception);  // programs begin at their first step
  }
  return m_States;
}

SessionState const* SessionManager::GetSessionState(QString const& programName) {
  SessionState const* state = States().get();
  while (state && state->ProgramName != programName) state = state->SubSessionState.get();
  return state;
}

void SessionManager::PushSessionState(QString const& programName, int state) {
  if (IsLocked()) return;  // the steps of the running measurement stay
  auto* place = &States();
  while (*place && (*place)->ProgramName != programName) place = &(*place)->SubSessionState;
  *place = std::make_unique<SessionState>(SessionState{programName, state, nullptr});
  WriteStates();
}

void SessionManager::PopSessionState() {
  if (IsLocked()) return;
  auto* place = &States();
  while (*place && (*place)->SubSessionState) place = &(*place)->SubSessionState;
  if (place == &m_States) return;
  place->reset();
  WriteStates();
}

void SessionManager::ForgetStates() {
  m_States.reset();
  WaitForDisk();
  QFile::remove(StatesPath());
}

void SessionManager::WriteStates() {
  WriteInBackground([path = StatesPath(), bytes = ToXml(*m_States)] { WriteFileSafely(path, bytes); });
}

}  // namespace Kavrel::Orvo
