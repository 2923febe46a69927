#include "system/settings/UserInformationVM.h"

#include <QDir>

#include "configuration/SettingsManager.h"
#include "configuration/UserSettings.h"
#include "foundation/Log.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "gui/files/FileServices.h"
#include "gui/files/list/ImageSelectorVM.h"
#include "persistence/files/Storage.h"
#include "platform/Files.h"
#include "platform/Host.h"
#include "platform/PictureReader.h"

namespace Kavrel::Orvo {

UserInformationVM::UserInformationVM(FileServices& services)
    : SideMenuItemBase("User information", "Icon.Settings.User", "Settings_User_Information"), m_Services(services) {}

void UserInformationVM::OnEnter() {
  SetOperatorName(m_Services.Settings.OperatorName());
  SetCompanyName(m_Services.Settings.CompanyName());
  SetNoCloudConnection(!m_Services.Cloud.IsPaired());
  LoadLogo();
  WhileShown(m_Services.Cloud.PairingStatusChanged, [this] { SetNoCloudConnection(!m_Services.Cloud.IsPaired()); });
  // The application stores the name of the cloud's organisation there.
  WhileShown(m_Services.Settings, "CompanyName", [this] { SetCompanyName(m_Services.Settings.CompanyName()); });
  WhileShown(*this, "OperatorName", [this] { m_Services.Settings.SetOperatorName(OperatorName()); });
  WhileShown(*this, "CompanyName", [this] {
    if (NoCloudConnection()) m_Services.Settings.SetCompanyName(CompanyName());
  });
}

void UserInformationVM::OnExit() {
  m_ImagePicked.Reset();
  SideMenuItemBase::OnExit();
}

void UserInformationVM::SelectLogo() {
  m_ImagePicked = m_Services.Host.ImagePicked.Subscribe([this](QString const& path) { OnImagePicked(path); });
  if (m_Services.Host.PickImage()) return;
  m_ImagePicked.Reset();
  OpenOrvoFilePicker();
}

void UserInformationVM::OpenOrvoFilePicker() {
  ImageSelectorSettings selector{.HeaderCaption = m_Services.Lexicon["Settings_Logo_Select_Window_Header"],
                                 .SelectCaption = m_Services.Lexicon["Settings_Logo_Use_Selected"]};
  selector.Select = [page = QPointer<UserInformationVM>(this)](QStringList const& paths) {
    if (page && !paths.isEmpty()) page->OnImageSelected(paths.first());
  };
  for (Location const location : {Location::DCIMCamera, Location::USB}) {
    for (FileSource const& source : FileListVM::ImageFileSources(location)) selector.FileSources.push_back(source);
  }
  ShowImageSelector(m_Services, std::move(selector));
}

void UserInformationVM::OnImagePicked(QString const& path) {
  try {
    if (PictureReader(path).read().isNull()) throw FileError(path, "not a picture");
    CopyFileSafely(path, LogoPathFor(path));
    KeepOnlyLogo(LogoPathFor(path));
  } catch (FileError const& error) {
    Log::Error(MODULE, u"Could not store the logo: {0}", QString::fromUtf8(error.what()));
    ShowLogoFailure();
  }
  QFile::remove(path);
  m_ImagePicked.Reset();
}

void UserInformationVM::OnImageSelected(QString const& path) {
  if (!m_Services.Host.ResizeImage(path, LogoPathFor(path), MaxLogoSize)) return ShowLogoFailure();
  KeepOnlyLogo(LogoPathFor(path));
}

QString UserInformationVM::LogoPathFor(QString const& picturePath) const {
  return QDir(m_Services.Storage.GetPath(Location::Root)).filePath("userReportLogo." + QFileInfo(picturePath).suffix());
}

QStringList UserInformationVM::StoredLogos() const {
  return QDir(m_Services.Storage.GetPath(Location::Root)).entryList({"userReportLogo.*"}, QDir::Files);
}

void UserInformationVM::AskToResetLogo() {
  ConfirmDialogBuilder(m_Services.Popups, Yes::Deletes)
      .Title(m_Services.Lexicon["Settings_Logo_Reset_Title"])
      .Message(m_Services.Lexicon["Settings_Logo_Reset_Body"])
      .OnOk([self = QPointer(this)](Dialog&) {
        if (self) self->KeepOnlyLogo({});
      })
      .Show();
}

void UserInformationVM::KeepOnlyLogo(QString const& path) {
  QDir root(m_Services.Storage.GetPath(Location::Root));
  for (QString const& name : StoredLogos()) {
    if (QFileInfo(root, name) != QFileInfo(path)) root.remove(name);
  }
  LoadLogo();
}

void UserInformationVM::LoadLogo() {
  RefreshCommands();
  QString const path = UserSettings(m_Services.Storage.GetPath(Location::Root)).CompanyLogo();
  if (!PictureReader(path).canRead()) {
    Log::Error(MODULE, u"Could not read the logo {0}", path);
    return SetUserLogo({});
  }
  // A new logo may have the old one's name; the query makes the view read it again.
  QUrl url = QUrl::fromLocalFile(path);
  url.setQuery(QString::number(++m_LogoRevision));
  SetUserLogo(url);
}

void UserInformationVM::ShowLogoFailure() const { m_Services.ShowAlert("Settings_Logo", "Settings_Logo_Failed"); }

}  // namespace Kavrel::Orvo
