#pragma once

#include <optional>

#include "updates/firmware/SwdlFileParser.h"

namespace Kavrel::Orvo {

// The firmware file for a detector. It is read once, so the stick may be changed or removed afterwards.
struct FoundFirmware {
  std::optional<SwdlFile> File;
  QString Path;
  bool IsFromUsb = false;
  bool HasInvalidFile = false;  // a file of the right name was refused
};

// Takes "<fwId>.swdl" from the USB folder, which is empty without a stick. If it is missing or invalid, takes the
// packaged file.
FoundFirmware FindFirmware(QString const& fwId, QString const& usbFolder, QString const& packagedFolder);

}  // namespace Kavrel::Orvo
