#include "programs/framework/ProgramBase.h"

namespace Kavrel::Orvo {

ProgramBase::ProgramBase(ApplicationServices const& services) : Services(services) {
  m_SessionChanged = Services.Sessions.SubscribePropertyChanged([this](auto&, QLatin1StringView name) {
    if (name == QLatin1StringView("IsLocked")) OnLockedChanged();
  });
}

ProgramBase::~ProgramBase() {
  Services.Frame.Focus.ClearAll();
  Services.Frame.Root.RightSideVM().SetIsOpen(false);
  Services.Frame.Root.RightSideVM().SetContentModel(nullptr);
  Services.Frame.Root.LeftSideVM().SetIsOpen(false);
  Services.Frame.Root.LeftSideVM().SetContentModel(nullptr);
}

void ProgramBase::SetCurrentVM(VM* page) {
  if (page == m_CurrentVM) return;
  if (m_CurrentVM) m_CurrentVM->OnExit();
  Services.Frame.Focus.ClearFocus();
  m_CurrentVM = page;
  NotifyPropertyChanged("CurrentVM");
  if (page) page->OnEnter();
}

void ProgramBase::OnDataModelChanged() {
  DataModelChanged();
  Services.Sessions.AutoSave();
}

void ProgramBase::UpdateAutoAssignDetector() { Services.DeviceManager.SetAutoAssign(!Services.Sessions.IsLocked()); }

void ProgramBase::GoHome() {
  Services.Sessions.EndSession();
  Services.Sessions.StartProgram(ProgramType::MainMenu);
}

}  // namespace Kavrel::Orvo
