// The commands of the report page.
#include <QCryptographicHash>
#include <QDir>
#include <QFileInfo>

#include "foundation/Log.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "gui/framework/frame/LayoutRootViewModel.h"
#include "persistence/session/SessionManager.h"
#include "platform/Files.h"
#include "reports/page/GenericReportPageVM.h"
#include "reports/page/SignatureDialogVM.h"

namespace Kavrel::Orvo {

QString GenericReportPageVM::MeasurementName() const {
  Session const& session = *m_Context.Sessions.CurrentSession();
  return ReportFileName(session.IsLocked ? session.ListedName : session.Name());
}

void GenericReportPageVM::ShowMessage(char const* titleKey, QString const& message) {
  AlertDialogBuilder(m_Context.Popups).Title(m_Context.Lexicon[titleKey]).Message(message).Show();
}

void GenericReportPageVM::SaveExcel() { HandleReportRequest({MeasurementName(), ReportFormat::Excel}); }

void GenericReportPageVM::ShowSignatureDialog() {
  auto const save = [self = QPointer(this)](QString const& name, QByteArray const& signature) {
    if (self) self->HandleReportRequest({name, ReportFormat::Pdf, signature});
  };
  m_Context.Popups.Show(std::make_unique<SignatureDialogVM>(MeasurementName(), save));
}

QByteArray GenericReportPageVM::ReportSource() const {
  TemplateVM const* const selected = m_TemplateList.SelectedTemplate();
  QByteArray const measurement = ToXml(m_Context.Sessions.CurrentSession()->Measurement);
  return QCryptographicHash::hash(measurement + (selected ? selected->FileName().toUtf8() : QByteArray()),
                                  QCryptographicHash::Sha256);
}

// The signed report, as long as it belongs to what is shown; else the report that is shown.
void GenericReportPageVM::ShareFile() {
  if (!HasReport()) return Log::Debug(MODULE, u"Nothing to share!");
  bool const isSigned = QFile::exists(m_SignedReport.Path) && m_SignedReport.Source == ReportSource();
  if (!isSigned && m_ShowsSignedReport) {  // its file was deleted
    m_SharesNextReport = true;
    return ForceReRender();
  }
  QString path = m_SignedReport.Path;
  try {
    if (!isSigned) {
      QString const folder = SharedReportsFolder(m_Context.Storage);
      QDir().mkpath(folder);
      path = folder + '/' + MeasurementName() + ".pdf";
      // Not synced to the disk, since the copy is only needed until the next start.
      QFile::remove(path);
      if (!QFile::copy(m_CachePath + ".pdf", path)) throw FileError(path, "cannot be written");
    }
  } catch (FileError const& error) {
    Log::Exception(MODULE, error);
    return ShowMessage("ReportPage_Share", m_Context.Lexicon["ReportPage_NotSaved_Body"]);
  }
  m_Context.Share({path});
}

void GenericReportPageVM::OpenPhotos() {
  m_Context.SelectPhotos(m_Context.Sessions.CurrentSession()->GetAllReportRefs(),
                         [self = QPointer(this)](QStringList paths) {
                           if (self) self->UsePhotos(std::move(paths));
                         });
}

void GenericReportPageVM::UsePhotos(QStringList paths) {
  if (!m_IsOpen || m_Context.Sessions.IsLocked()) return;
  std::ranges::stable_sort(paths, std::greater(), [](QString const& path) { return QFileInfo(path).lastModified(); });
  SetCopyingPhotos(true);
  auto const copied = [self = QPointer(this), &context = m_Context](std::exception_ptr const& error) {
    if (self) self->SetCopyingPhotos(false);
    if (!error) return;
    Log::Exception(MODULE, error);
    AlertDialogBuilder(context.Popups)
        .Title(context.Lexicon["Program_NotStored_Header"])
        .Message(context.Lexicon["ReportPage_Photos_NotStored"])
        .Show();
  };
  m_Context.Sessions.SetReportRefs(paths, copied);
  ForceReRender();
}

void GenericReportPageVM::SetCopyingPhotos(bool isCopying) {
  m_IsCopyingPhotos = isCopying;
  RefreshCommands();
}

void GenericReportPageVM::ToggleTemplateList() {
  SidebarVM const& sidebar = m_Context.Root.RightSideVM();
  bool const isOpen = sidebar.IsOpen() && sidebar.ContentModel() == &m_TemplateList;
  m_Context.Root.OpenCloseSidebar(!isOpen, LayoutRootViewModel::Right, &m_TemplateList);
}

void GenericReportPageVM::CloseTemplateList() {
  if (m_Context.Root.RightSideVM().ContentModel() == &m_TemplateList)
    m_Context.Root.CloseSidebar(LayoutRootViewModel::Right);
}

}  // namespace Kavrel::Orvo
