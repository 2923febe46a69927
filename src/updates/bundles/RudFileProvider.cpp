/*
 * Offers a *.rud file of the USB stick as an update if it contains at least one package that the
 * host lacks or has in an older version. ScanUsbForUpdates does the scan and calls the examiner on
 * a worker for each file; the examiner reads just the info file from the archive.
 */
#include "updates/bundles/RudFileProvider.h"

#include <QFileInfo>

#include "foundation/Log.h"
#include "foundation/VersionInfo.h"
#include "platform/Zip.h"
#include "updates/UsbScan.h"
#include "updates/bundles/GraphPackage.h"

namespace Kavrel::Orvo {
namespace {

bool DoesBundleContainAnUpdate(QString const& path, Host const& host, bool isDeveloperMode) {
  ZipReader const archive(path);
  QString const infoFile = SoftwareBundle::InfoFileName;
  if (!archive.Contains(infoFile)) throw UpdateError("No bundle info file was found in rud");
  auto const bundle = SoftwareBundle::LoadRudMetaData(archive.Read(infoFile, SoftwareBundle::MaxInfoFileSize));
  // A bundle that needs a newer client is passed over quietly, while an exception would be logged
  // as a warning.
  if (DottedVersion(VersionInfo::BundleVersionName()) < DottedVersion(bundle.MinClientVersion)) return false;
  return std::ranges::any_of(GetFlattenedAndCompressedPackages(bundle), [&](GraphPackage const& package) {
    return package.IsInBundle && package.IsUpdate(host, isDeveloperMode);
  });
}

}  // namespace

Routine RudFileProvider::GetSoftwareUpdates(SoftwareBundleInfos& found) {
  Log::Debug(MODULE, u"Scanning for rud files");
  // Developer mode is asked once, here, so the worker gets a plain bool and does not call the
  // function.
  auto const examine = [&host = m_Host, isDeveloperMode = m_IsDeveloperMode()](
                           QFileInfo const& file) -> std::optional<SoftwareBundleInfo> {
    if (!DoesBundleContainAnUpdate(file.filePath(), host, isDeveloperMode)) return std::nullopt;
    return SoftwareBundleInfo{file.fileName(), file.filePath(), "OrvoRudR1", "OrvoRudR1 Update"};
  };
  return ScanUsbForUpdates(m_Background, m_Storage, MODULE, "*.rud", examine, found);
}

}  // namespace Kavrel::Orvo
