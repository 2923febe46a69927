#include "programs/framework/ProgramBase.h"

namespace Kavrel::Orvo {

ProgramBase::ProgramBase(ApplicationServices const& services) : Services(services) {
  m_SessionChanged = Services.Sessions.SubscribePropertyChanged([this](auto&, QLatin1StringView name) {
    if (name == QLatin1StringView("IsLocked")) OnLockedChanged();
  });
}

ProgramBase::~ProgramBase() {
  Services.DeviceManager.ActiveProgram.reset();
  Services.Frame.Focus.ClearAll();
  LayoutRootViewModel& root = Services.Frame.Root;
  for (SidebarVM* const sidebar : {&root.RightSideVM(), &root.LeftSideVM()}) {
    sidebar->SetIsOpen(false);
    sidebar->SetContentModel(nullptr);
  }
  root.SetTitle({});
  root.SetSubTitle({});
  root.SetWorkflow(nullptr);
}

void ProgramBase::Prepare() {
  Services.DeviceManager.ActiveProgram = {ProgramName(), DefaultFilterLevel(), MinimumFilterLevel()};
  LayoutRootViewModel& root = Services.Frame.Root;
  if (Session const* const session = Services.Sessions.CurrentSession()) {
    root.SetTitle(Services.Lexicon[EnumName(session->ProgramType())]);
    root.SetSubTitle(session->Name());
  }
  root.SetWorkflow(&WorkflowModel);
  root.SetTitleAreaIsVisible(true);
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
