#pragma once

#include <QString>
#include <vector>

#include "updates/PackageVersion.h"

namespace Kavrel::Orvo {

enum class BundlePackageType { Hardware, Firmware, Application };

// The content of a bundle's info file.
struct SoftwareBundle {
  static constexpr char const* InfoFileName = "rudinfo.xml";
  static constexpr qint64 MaxInfoFileSize = 1 << 20;  // bytes

  struct Dependency {
    QString Id;
    QString Version;  // at least

    bool operator<(Dependency const& other) const { return std::tie(Id, Version) < std::tie(other.Id, other.Version); }
  };
  struct Package {
    QString Id;
    QString Version;
    BundlePackageType Type = BundlePackageType::Hardware;
    QString Title{};
    QString Location{};  // relative to the root of the archive
    std::vector<Dependency> Dependencies{};
  };

  QString FormatVersion;
  QString Id, Version, Title, Description, ReleaseNotes;
  QString MinClientVersion;
  std::vector<Package> Packages;

  // Throws XmlError or UpdateError.
  static SoftwareBundle LoadRudMetaData(QByteArray const& infoFile);
};

}  // namespace Kavrel::Orvo
