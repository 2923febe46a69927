#include "updates/firmware/FirmwareSearch.h"

#include <QCryptographicHash>
#include <QFileInfo>

#include "foundation/Log.h"
#include "platform/Files.h"

namespace Kavrel::Orvo {

FoundFirmware FindFirmware(QString const& fwId, QString const& usbFolder, QString const& packagedFolder) {
  constexpr char const* module = "SwdlFileParser";
  FoundFirmware found;
  for (bool const isUsb : {true, false}) {
    QString const& folder = isUsb ? usbFolder : packagedFolder;
    QString const path = folder + '/' + fwId + ".swdl";
    if (folder.isEmpty() || !QFileInfo(path).isFile()) continue;
    try {
      QByteArray const content = ReadFile(path, SwdlFileParser::MaxFileSize);
      Log::Info(module, u"SWDL-file found: {0}, SHA-256 {1}", path,
                QString::fromLatin1(QCryptographicHash::hash(content, QCryptographicHash::Sha256).toHex()));
      return {SwdlFileParser::Parse(content), path, isUsb, found.HasInvalidFile};
    } catch (SwdlError const& error) {
      Log::Error(module, u"{0} is refused with code {1}: {2}", path, static_cast<int>(error.ErrorCode), error.what());
    } catch (FileError const& error) {
      Log::Exception(module, error);
    }
    found.HasInvalidFile = true;
  }
  return found;
}

}  // namespace Kavrel::Orvo
