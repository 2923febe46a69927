#include "updates/ovu/OvuFileProvider.h"

#include <QFileInfo>

#include "platform/Zip.h"
#include "updates/UsbScan.h"
#include "updates/ovu/UpdateInfo.h"

namespace Kavrel::Orvo {

Routine OvuFileProvider::GetSoftwareUpdates(SoftwareBundleInfos& found) {
  auto const examine = [&host = m_Host](QFileInfo const& file) -> std::optional<SoftwareBundleInfo> {
    constexpr qint64 MaxInfoSize = 1 << 20;  // bytes
    auto const info = UpdateInfo::Parse(ZipReader(file.filePath()).Read(u"/info.xml", MaxInfoSize));
    if (!info || !info->Dependencies || !info->Dependencies(host)) return std::nullopt;
    return SoftwareBundleInfo{file.fileName(), file.filePath(), info->Description, info->Description, true};
  };
  return ScanUsbForUpdates(m_Background, m_Storage, UpdateInfo::MODULE, "*.ovu", examine, found);
}

}  // namespace Kavrel::Orvo
