#include "programs/framework/dialogs/SessionDialogs.h"

#include "persistence/files/Storage.h"
#include "persistence/session/SessionManager.h"
#include "programs/framework/Alerts.h"
#include "programs/framework/ProgramBase.h"

namespace Kavrel::Orvo {

CompleteDialogVM::CompleteDialogVM(ProgramBase& program, ApplicationServices const& services)
    : NamingDialogVM(services.ScanCode),
      m_Program(program),
      m_Services(services),
      m_Session(*services.Sessions.CurrentSession()) {
  // The dialog may have been cancelled yesterday.
  m_Session.UpdateTimestamp();
  connect(this, &NamingDialogVM::CanSaveChanged, FinalizeMeasurementCommand(), &Command::FireCanExecuteChanged);
}

bool CompleteDialogVM::CanFinalize() const { return m_Program.CanFinalize(); }
QString CompleteDialogVM::CanNotFinalizeText() const { return m_Program.CanNotFinalizeText(); }

void CompleteDialogVM::StoreName(QString const& name) {
  m_Session.SetName(name);
  m_Session.SessionChanged();
}

void CompleteDialogVM::FinalizeMeasurement() {
  if (!TryToStore(m_Services, [this] { m_Program.Lock(QRCode()); })) return;
  m_Session.SessionChanged();  // the title shows the proposed name, too
  RequestClose();
}

UnlockDialogVM::UnlockDialogVM(ProgramBase& program, ApplicationServices const& services)
    : m_Program(program), m_Services(services) {}

bool UnlockDialogVM::ReplacesAnother() const {
  ProgramType const program = m_Services.Sessions.CurrentSession()->ProgramType();
  return !m_Services.Storage.GetMeasurementFilesOfType(Location::Temp, program, false).isEmpty();
}

void UnlockDialogVM::UnlockMeasurement() {
  if (TryToStore(m_Services, [this] { m_Program.Unlock(); })) RequestClose();
}

CreateTemplateDialogVM::CreateTemplateDialogVM(ApplicationServices const& services)
    : NamingDialogVM(services.ScanCode), m_Services(services) {
  Session& session = *services.Sessions.CurrentSession();
  if (!session.HasTimestamp()) session.AddTimestamp();
  m_Name = "Template_" + session.StandardizedFileName();
  connect(this, &NamingDialogVM::CanSaveChanged, CreateTemplateCommand(), &Command::FireCanExecuteChanged);
}

void CreateTemplateDialogVM::CreateTemplate() {
  try {
    m_Services.Sessions.CreateTemplate(m_Name, IncludePhotos(), IncludeNotes(), IncludeShortCut(), QRCode());
    ShowAlert(m_Services, "CreateTemplateDialog_Saved_Header", "CreateTemplateDialog_Saved_Body");
  } catch (std::exception const& exception) {
    Log::Exception("TemplateDialog", exception);
    ShowAlert(m_Services, "CreateTemplateDialog_Failed_Header", "CreateTemplateDialog_Failed_Body");
  }
  RequestClose();
}

}  // namespace Kavrel::Orvo
