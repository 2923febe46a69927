#pragma once

#include "updates/bundles/SoftwareBundle.h"

namespace Kavrel::Orvo {

class Host;

// A package of a bundle, or a dependency that the bundle does not contain.
struct GraphPackage {
  QString Id;
  QString Version;
  BundlePackageType Type;
  bool IsInBundle;
  QString Location{};
  std::vector<GraphPackage> Dependencies{};  // the direct ones, without their own dependencies

  // Both throw UpdateError for hardware and for a text that is no version.
  QVersionNumber GetVersion() const;
  QVersionNumber GetInstalledVersion(Host const& host) const;  // 0.0 for an application that is not installed

  // Hardware never is. Developers may install the same version again.
  bool IsUpdate(Host const& host, bool isDeveloperMode) const;
  // The installed version is at least this one. Hardware is not checked.
  bool IsInstalled(Host const& host) const;
};

// The installation order: each package once, after all its dependencies. Throws UpdateError for a cycle, and for a
// dependency on a package that is listed twice.
std::vector<GraphPackage> GetFlattenedAndCompressedPackages(SoftwareBundle const& bundle);

}  // namespace Kavrel::Orvo
