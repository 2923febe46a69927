#include "gui/files/share/ShareDialogVM.h"

#include <QTemporaryDir>

#include "foundation/ThreadHelper.h"
#include "gui/dialogs/popups/PopupStack.h"
#include "gui/files/FileServices.h"
#include "gui/files/mail/EmailViewVM.h"
#include "gui/files/mail/SendFeedbackVM.h"
#include "platform/Zip.h"

namespace Kavrel::Orvo {
namespace {

// Files from different folders may have the same name. Windows would unpack "A.pdf" and "a.pdf" into one file.
void PackFiles(QStringList const& paths, QString const& target) {
  ZipWriter archive;
  QStringList names;
  for (QString const& path : paths) {
    QFileInfo const file(path);
    QString name = file.fileName();
    for (int i = 0; names.contains(name, Qt::CaseInsensitive); ++i)
      name = Format(u"{0}_{1}.{2}", file.completeBaseName(), i, file.suffix());
    names << name;
    archive.AddFile(name, path);
  }
  archive.Write(target);
}

}  // namespace

ShareDialogVM::ShareDialogVM(FileServices& services, QStringList filePaths)
    : m_Services(services), m_FilePaths(std::move(filePaths)), m_Routines(services.Frames) {
  Lexicon const& texts = services.Lexicon;
  if (m_FilePaths.size() > 1) {
    m_ShareTitle =
        Format(texts["ShareDialog_MethodSelection_Multiple_Header"], QString("(%1)").arg(m_FilePaths.size()));
    m_ShareBody = texts["ShareDialog_MethodSelection_Multiple_Description"];
  } else {
    m_ShareTitle = texts["ShareDialog_MethodSelection_Header"];
    m_ShareBody = texts["ShareDialog_MethodSelection_Description"];
  }
  if (!IsEmailSetUp()) m_ShareBody += "\n\n" + texts["EmailDialog_NotSetUp"];
}

bool ShareDialogVM::IsEmailSetUp() const { return m_Services.Email.IsSetUp(); }

void ShareDialogVM::CopyToUsb() {
  if (!m_Services.Storage.IsLocationAvailable(Location::USB)) {
    return m_Services.ShowAlert("Copy_USBNotFound_Header", "Copy_USBNotFound");
  }
  RequestClose();
  m_Services.Sharing.CopyToUsb(m_FilePaths);
}

void ShareDialogVM::Email() {
  if (m_FilePaths.size() > MaxEmailFiles) {
    return m_Services.ShowAlert("EmailView_Max_20_Files_Title", "EmailView_Max_20_Files_Description");
  }
  if (m_FilePaths.size() > 1) {
    m_Routines.Start(PackAndEmail());
    return;
  }
  RequestClose();
  m_Services.Popups.Show(std::make_unique<EmailViewVM>(m_Services, m_FilePaths));
}

Routine ShareDialogVM::PackAndEmail() {
  SetIsPacking(true);
  RefreshCommands();
  auto const folder = std::make_shared<QTemporaryDir>();
  QString const archive = folder->filePath("measurement_files.zip");
  Routine packing = m_Services.Background.Finish([folder, archive, paths = m_FilePaths] { PackFiles(paths, archive); });
  try {
    co_await packing;
    auto page = std::make_unique<EmailViewVM>(m_Services, QStringList(archive));
    page->KeepUntilClosed(folder);
    RequestClose();
    m_Services.Popups.Show(std::move(page));
  } catch (std::exception const& error) {
    Log::Exception(MODULE, error);
    m_Services.ShowAlert("EmailDialog_Error_CouldNotSendEmail", "ShareDialog_NotPacked");
  }
  SetIsPacking(false);
  RefreshCommands();
}

void LogShareDialogVM::Email() {
  RequestClose();
  m_Services.Popups.Show(std::make_unique<SendFeedbackVM>(m_Services, m_FilePaths));
}

}  // namespace Kavrel::Orvo
