#pragma once

#include <QByteArray>
#include <QString>
#include <cstdint>
#include <stdexcept>
#include <vector>

namespace Kavrel::Orvo {

// A firmware file cannot be used. The text is for the log.
class SwdlError : public std::runtime_error {
 public:
  enum Code {
    InvalidFile = -1,
    InvalidXml = -3,
    NotExternal = -12,
    InvalidApplication = -13,
    InvalidSector = -21,
    InvalidNumber = -31,
    TextsTooLong = -42,
    UnknownMemoryType = -51,
    NoRoomForText = -61
  };

  SwdlError(Code code, QString const& text) : std::runtime_error(text.toStdString()), ErrorCode(code) {}
  Code const ErrorCode;
};

struct SwdlSector {
  std::uint32_t Address = 0;
  QByteArray Data;
};

// One program image for the detector's external memory.
struct SwdlApplication {
  static constexpr int MetadataSize = 256;

  QString Type, Id, Version;  // the id in the form of FirmwareId
  std::uint32_t Address = 0, Length = 0, Checksum = 0;
  QByteArray Metadata;  // describes the image to the detector
  std::vector<SwdlSector> Sectors;
};

// The content of a ".swdl" file, checked as a whole.
struct SwdlFile {
  QString PlatformName, PlatformId, Product;
  std::vector<SwdlApplication> Applications;
  // Of the last application of the type "node", or else of the first application.
  QString FwId, FwVersion;
  qint64 FwLength = 0;  // bytes of all images and their metadata
};

// "05-0012"
QString FirmwareId(int group, int number);

namespace SwdlFileParser {

inline constexpr qint64 MaxFileSize = 16 << 20;

// Throws SwdlError if any part of the file is invalid.
SwdlFile Parse(QByteArray const& content);

}  // namespace SwdlFileParser
}  // namespace Kavrel::Orvo
