#include "programs/framework/ProgramHost.h"

namespace Kavrel::Orvo {

ProgramHost::~ProgramHost() {
  // Nobody runs the event loop any more.
  delete m_Running.release();
}

void ProgramHost::LoadProgram(ProgramType type) {
  auto const factory = m_Factories.find(type);
  if (factory == m_Factories.end()) throw std::invalid_argument("This program is not available.");
  m_Services->Frame.Root.SetViewModel(nullptr);
  m_Running.reset();
  m_Running.reset(factory->second(*m_Services).release());
  m_Services->Frame.Root.SetViewModel(m_Running.get());
  m_Running->Start();
  m_Services->Sessions.FinishedLoading();
}

void ProgramHost::ExitProgram() {
  if (m_Running) m_Running->Exit();
}

}  // namespace Kavrel::Orvo
