#include "configuration/UserSettings.h"

#include <QDir>

#include "foundation/AssetsManager.h"

namespace Kavrel::Orvo {

QString UserSettings::KavrelLogo() { return AssetsManager::Folder() + "/pictures/defaultReportLogo.png"; }

QString UserSettings::CompanyLogo() const {
  auto const logos = QDir(m_RootFolder).entryInfoList({"userReportLogo.*"}, QDir::Files, QDir::Time | QDir::Reversed);
  return logos.isEmpty() ? KavrelLogo() : logos.first().absoluteFilePath();
}

}  // namespace Kavrel::Orvo
