#include "programs/framework/ProgramBase.h"

#include "foundation/Log.h"
#include "foundation/VersionInfo.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "programs/framework/dialogs/NotesVM.h"
#include "programs/framework/dialogs/SessionDialogs.h"

namespace Kavrel::Orvo {

ProgramBase::ProgramBase(ApplicationServices const& services)
    : FilterSelection(services.DeviceManager), Services(services) {
  m_SessionsChanged = Services.Sessions.SubscribePropertyChanged("IsLocked", [this] {
    Q_EMIT IsLockedChanged();
    OnLockedChanged();
  });
}

ProgramBase::~ProgramBase() {
  Services.DeviceManager.ActiveProgram.reset();
  Services.Frame.Focus.ClearAll();
  Services.Dialogs.Popups.CloseAllBut<Dialog>();  // whatever a unit has to say stays
  LayoutRootViewModel& root = Services.Frame.Root;
  CloseSidebars();
  root.RightSideVM().SetContentModel(nullptr);
  root.LeftSideVM().SetContentModel(nullptr);
  root.SetTitle({});
  root.SetSubTitle({});
  root.SetWorkflow(nullptr);
}

void ProgramBase::Prepare() {
  Services.DeviceManager.ActiveProgram = {ProgramName(), DefaultFilterLevel(), MinimumFilterLevel()};
  LayoutRootViewModel& root = Services.Frame.Root;
  if (Session* const session = Services.Sessions.CurrentSession()) {
    root.SetTitle(Services.Lexicon[EnumName(session->ProgramType())]);
    m_SessionChanged = session->SessionChanged.Subscribe([this] { ShowName(); });
    ShowName();
  }
  root.SetWorkflow(&WorkflowModel);
  root.SetTitleAreaIsVisible(true);
}

void ProgramBase::ShowName() {
  QString const& name = Services.Sessions.CurrentSession()->Name();
  Services.Frame.Root.SetSubTitle(name == MeasurementStorage::NoValueString ? QString() : name);
}

void ProgramBase::SetCurrentVM(VM* page) {
  if (page == m_CurrentVM) return;
  if (m_CurrentVM) m_CurrentVM->OnExit();
  Services.Frame.Focus.ClearFocus();
  m_CurrentVM = page;
  NotifyPropertyChanged("CurrentVM");
  Services.Dialogs.MessageArea.SetActiveMessager(dynamic_cast<IMessager*>(page));
  if (page) page->OnEnter();
}

void ProgramBase::OnDataModelChanged() {
  DataModelChanged();
  Services.Sessions.AutoSave();
}

void ProgramBase::UpdateAutoAssignDetector() { Services.DeviceManager.SetAutoAssign(!Services.Sessions.IsLocked()); }

bool ProgramBase::TryToStore(std::function<void()> const& store) const {
  try {
    store();
    return true;
  } catch (std::exception const& exception) {
    Log::Exception(qPrintable(ProgramName()), exception);
  }
  AlertDialogBuilder(Services.Dialogs.Popups)
      .Title(Services.Lexicon["Program_NotStored_Header"])
      .Message(Services.Lexicon["Program_NotStored_Body"])
      .Show();
  return false;
}

void ProgramBase::GoHome() {
  Services.Dialogs.MessageArea.SetActiveMessager(nullptr);
  if (TryToStore([this] { Services.Sessions.EndSession(); })) Services.Sessions.StartProgram(ProgramType::MainMenu);
}

void ProgramBase::CloseSidebars() {
  Services.Frame.Root.CloseSidebar(LayoutRootViewModel::Left);
  Services.Frame.Root.CloseSidebar(LayoutRootViewModel::Right);
}

void ProgramBase::OpenSideMenu(SidebarMenuVM& menu) {
  LayoutRootViewModel& root = Services.Frame.Root;
  root.OpenCloseSidebar(true, LayoutRootViewModel::Right, &menu.ItemContainer);
  root.OpenCloseSidebar(true, LayoutRootViewModel::Left, &menu);
  root.SetTitleAreaIsVisible(false);
  root.SetSidebarOverlayIsVisible(true);
  menu.SelectFirst();
}

void ProgramBase::CloseSideMenu() {
  CloseSidebars();
  Services.Frame.Root.SetTitleAreaIsVisible(true);
}

void ProgramBase::ShowFinalizeDialog() {
  CloseSidebars();
  Services.Dialogs.Popups.Show(
      std::make_unique<CompleteDialogVM>(*this, *Services.Sessions.CurrentSession(), Services.ScanCode));
}

void ProgramBase::ShowUnlockDialog() { Services.Dialogs.Popups.Show(std::make_unique<UnlockDialogVM>(*this)); }

void ProgramBase::ShowCreateTemplateDialog() {
  CloseSidebars();
  auto const failed = [texts = &Services.Lexicon, popups = &Services.Dialogs.Popups] {
    AlertDialogBuilder(*popups)
        .Title((*texts)["CreateTemplateDialog_Failed_Header"])
        .Message((*texts)["CreateTemplateDialog_Failed_Body"])
        .Show();
  };
  Services.Dialogs.Popups.Show(std::make_unique<CreateTemplateDialogVM>(Services.Sessions, Services.ScanCode, failed));
}

void ProgramBase::OpenNotes() {
  auto const closed = [self = QPointer(this), before = Services.Sessions.CurrentSession()->Notes()] {
    Session const* const session = self ? self->Services.Sessions.CurrentSession() : nullptr;
    if (session && session->Notes() != before) self->DataModelChanged();
  };
  Services.Dialogs.Popups.Show(std::make_unique<NotesVM>(Services.Sessions), closed);
}

void ProgramBase::OpenCameraView() {
  if (Services.Host.LaunchPintra()) return;
  AlertDialogBuilder(Services.Dialogs.Popups)
      .Title(Services.Lexicon["Camera"])
      .Message(Services.Lexicon["Camera_NotAvailable"])
      .Show();
}

void ProgramBase::ShowAboutDialog() {
  AlertDialogBuilder(Services.Dialogs.Popups)
      .Title(Services.Lexicon["Program_About"])
      .Message(VersionInfo::FullVersionInfo())
      .Show();
}

}  // namespace Kavrel::Orvo
