#pragma once

#include <QString>

// Facts of this build. Branch, commit and host are in "version.txt" beside the executable, so that a new commit
// does not cause a rebuild; they are empty if that file is missing.
namespace Kavrel::Orvo::VersionInfo {

QString BundleVersionName();  // such as "10.1.2"; files and updates are compared with it
QString BundleVersionCode();
QString Branch();
QString Commit();
QString Host();
QString UiToolkitVersion();
QString FullVersionInfo();  // what the user is told

}  // namespace Kavrel::Orvo::VersionInfo
