#pragma once

#include <QUrl>

#include "gui/dialogs/sidebar/SidebarMenuVM.h"

namespace Kavrel::Orvo {

struct FileServices;

// The user page: operator, company and logo for the reports. Each change is stored at once.
class UserInformationVM : public SideMenuItemBase {
  Q_OBJECT
  VIEW("Orvo/System/UserInformation.qml")
  NOTIFIED(QString, OperatorName)
  // Not stored while the display unit is paired with the cloud.
  NOTIFIED(QString, CompanyName)
  NOTIFIED_READONLY(bool, NoCloudConnection)
  // Empty when the file is no picture.
  NOTIFIED_READONLY(QUrl, UserLogo)
  // With the host's picture picker; where there is none, with the image selector.
  COMMAND(SelectLogoCommand, [this] { SelectLogo(); })
  COMMAND(
      ResetLogoCommand, [this] { AskToResetLogo(); }, [this] { return !StoredLogos().isEmpty(); })

 public:
  static constexpr char const* MODULE = "UserInformationVM";
  static constexpr int MaxLogoSize = 600;  // pixels

  explicit UserInformationVM(FileServices& services);

  void OnEnter() override;
  void OnExit() override;
  void OpenOrvoFilePicker();

 private:
  void SelectLogo();
  // The file is a copy that the host has made for us.
  void OnImagePicked(QString const& path);
  void OnImageSelected(QString const& path);
  // Where a logo made from that picture is stored.
  QString LogoPathFor(QString const& picturePath) const;
  QStringList StoredLogos() const;
  void AskToResetLogo();
  // Deletes all other stored logos.
  void KeepOnlyLogo(QString const& path);
  void LoadLogo();
  void ShowLogoFailure() const;

  FileServices& m_Services;
  int m_LogoRevision = 0;
  Subscription m_ImagePicked;
};

}  // namespace Kavrel::Orvo
