#pragma once

#include <QString>

namespace Kavrel::Orvo {

// The logos of reports. The user's own is in the root folder as "userReportLogo" with its own extension.
class UserSettings {
 public:
  explicit UserSettings(QString rootFolder) : m_RootFolder(std::move(rootFolder)) {}

  static QString KavrelLogo();
  // The maker's until the user has stored one.
  QString CompanyLogo() const;

 private:
  QString m_RootFolder;
};

}  // namespace Kavrel::Orvo
