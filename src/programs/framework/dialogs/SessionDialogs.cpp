#include "programs/framework/dialogs/SessionDialogs.h"

#include "programs/framework/ProgramBase.h"

namespace Kavrel::Orvo {

CompleteDialogVM::CompleteDialogVM(ProgramBase& program, Session& session, CodeScanner scan)
    : NamingDialogVM(std::move(scan)), m_Program(program), m_Session(session) {
  if (!session.HasTimestamp()) session.AddTimestamp();
  connect(this, &NamingDialogVM::CanSaveChanged, FinalizeMeasurementCommand(), &Command::FireCanExecuteChanged);
}

bool CompleteDialogVM::CanFinalize() const { return m_Program.CanFinalize(); }
QString CompleteDialogVM::CanNotFinalizeText() const { return m_Program.CanNotFinalizeText(); }

void CompleteDialogVM::StoreName(QString const& name) {
  m_Session.SetName(name);
  m_Session.SessionChanged();
}

void CompleteDialogVM::FinalizeMeasurement() {
  if (m_Program.TryToStore([this] { m_Program.Lock(QRCode()); })) RequestClose();
}

void UnlockDialogVM::UnlockMeasurement() {
  if (m_Program.TryToStore([this] { m_Program.Unlock(); })) RequestClose();
}

CreateTemplateDialogVM::CreateTemplateDialogVM(SessionManager& manager, CodeScanner scan, std::function<void()> failed)
    : NamingDialogVM(std::move(scan)), m_Manager(manager), m_Failed(std::move(failed)) {
  Session& session = *manager.CurrentSession();
  if (!session.HasTimestamp()) session.AddTimestamp();
  m_Name = "Template_" + session.StandardizedFileName();
  connect(this, &NamingDialogVM::CanSaveChanged, CreateTemplateCommand(), &Command::FireCanExecuteChanged);
}

void CreateTemplateDialogVM::CreateTemplate() {
  try {
    m_Manager.CreateTemplate(m_Name, IncludePhotos(), IncludeNotes(), IncludeShortCut(), QRCode());
  } catch (std::exception const& exception) {
    Log::Exception("TemplateDialog", exception);
    m_Failed();
  }
  RequestClose();
}

}  // namespace Kavrel::Orvo
