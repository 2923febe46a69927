#include "updates/firmware/SwdlFileParser.h"

#include <QStringList>
#include <algorithm>
#include <limits>

#include "devices/bus/messages/Bytes.h"
#include "updates/firmware/SwdlNode.h"

namespace Kavrel::Orvo {
namespace {

constexpr std::uint8_t ExternalMemory = 1;
constexpr qsizetype FirstTextOffset = 28;

std::uint32_t GetValue(QString const& text) {
  bool isNumber = false;
  bool const isHex = text.startsWith("0x", Qt::CaseInsensitive);
  std::uint32_t const value = isHex ? text.sliced(2).toUInt(&isNumber, 16) : text.toUInt(&isNumber, 10);
  if (!isNumber) throw SwdlError(SwdlError::InvalidNumber, "Invalid number");
  return value;
}

// With or without a sign: only the 32 bits count.
std::uint32_t GetChecksum(QString const& text) {
  bool isNumber = false;
  qint64 const value = text.toLongLong(&isNumber, 10);
  if (!isNumber || value < std::numeric_limits<std::int32_t>::min() ||
      value > std::numeric_limits<std::uint32_t>::max()) {
    throw SwdlError(SwdlError::InvalidNumber, "Invalid checksum");
  }
  return static_cast<std::uint32_t>(value);
}

std::uint8_t SwdlGetMemType(QString const& text) {
  auto const type = QStringList{"cpuflash", "external", "cpuram", "device"}.indexOf(text);
  if (type < 0) throw SwdlError(SwdlError::UnknownMemoryType, "Unknown memory type");
  return static_cast<std::uint8_t>(type);
}

QByteArray SwdlMakeAppMetaData(SwdlNode const& node, SwdlApplication const& application) {
  constexpr qsizetype room = SwdlApplication::MetadataSize - FirstTextOffset;
  QByteArray records;
  char type = 0;
  for (char const* name : {"name", "id", "date", "version"}) {
    QByteArray text = node.Child(name).Text.toLatin1();
    std::ranges::replace_if(
        text, [](char character) { return (character & 0x80) != 0; }, '?');
    if (records.size() + 2 > room) throw SwdlError(SwdlError::NoRoomForText, "The texts are too long");
    records.append(type++).append(static_cast<char>(text.size())).append(text);
  }
  if (records.size() > room) throw SwdlError(SwdlError::TextsTooLong, "The texts are too long");

  SwdlNode const& start = node.Child("startaddress");
  std::uint32_t const startAddress = GetValue(start.Text);
  QByteArray block;
  Append(block, std::uint16_t{1});  // format number
  Append(block, ExternalMemory);
  Append(block, SwdlGetMemType(start.Attribute("memory")));
  for (std::uint32_t const value : {application.Address, startAddress, application.Length, startAddress,
                                    application.Checksum, static_cast<std::uint32_t>(records.size())}) {
    Append(block, value);
  }
  return block.append(records).leftJustified(SwdlApplication::MetadataSize, '\0');
}

std::vector<SwdlSector> ReadSectors(SwdlNode const& data, SwdlApplication const& application) {
  std::uint64_t const count = GetValue(data.Attribute("sectors")), size = GetValue(data.Attribute("size"));
  if (count > data.Children.size() / 2) throw SwdlError(SwdlError::InvalidSector, "Sectors are missing");
  std::vector<SwdlSector> sectors;
  std::uint64_t total = 0;
  for (std::uint64_t index = 0; index < count; ++index) {
    QByteArray const digits = data.Children[2 * index + 1].Text.trimmed().toLatin1().toLower();
    QByteArray const bytes = QByteArray::fromHex(digits);
    std::uint64_t const address = application.Address + index * size, length = bytes.size();
    if (length == 0 || length > size || bytes.toHex() != digits || address + length > (1ULL << 32)) {
      throw SwdlError(SwdlError::InvalidSector, "Invalid sector " + QString::number(index));
    }
    sectors.push_back({static_cast<std::uint32_t>(address), bytes});
    total += length;
  }
  if (total < application.Length) throw SwdlError(SwdlError::InvalidSector, "The image is shorter than its length");
  return sectors;
}

SwdlApplication ReadApplication(SwdlNode const& node) {
  if (node.Attribute("location") != "external") throw SwdlError(SwdlError::NotExternal, "Not for the external memory");
  SwdlApplication application;
  QStringList const id = node.Child("id").Text.split('-');
  application.Id = id.size() == 2 ? FirmwareId(id[0].toInt(), id[1].toInt()) : FirmwareId(0, 0);
  application.Type = node.Child("type").Text;
  application.Version = node.Child("version").Text;
  application.Address = GetValue(node.Attribute("address"));
  application.Length = GetValue(node.Child("length").Text);
  // An empty image would pass the verify and replace the running program.
  if (application.Length == 0) throw SwdlError(SwdlError::InvalidApplication, "The image is empty");
  application.Checksum = GetChecksum(node.Child("checksum").Text);
  application.Metadata = SwdlMakeAppMetaData(node, application);
  application.Sectors = ReadSectors(node.Child("data"), application);
  return application;
}

}  // namespace

QString FirmwareId(int group, int number) { return QString::asprintf("%02d-%04d", group, number); }

SwdlFile SwdlFileParser::Parse(QByteArray const& content) {
  SwdlNode const root = SwdlNode::Load(content);
  if (root.Name != "swdlfile" || root.Children.size() < 4) throw SwdlError(SwdlError::InvalidFile, "Invalid SWDL-file");
  SwdlFile file;
  SwdlNode const& platform = root.Children[1];
  file.PlatformName = platform.Attribute("name");
  file.PlatformId = platform.Child("id").Text;
  file.Product = platform.Child("product").Text;

  // White space is at the even positions.
  for (std::size_t position = 3; position < root.Children.size(); position += 2) {
    if (root.Children[position].Name != "application") continue;
    SwdlApplication const& application = file.Applications.emplace_back(ReadApplication(root.Children[position]));
    if (file.Applications.size() == 1 || application.Type == "node") {
      file.FwId = application.Id;
      file.FwVersion = application.Version;
    }
    file.FwLength += qint64{application.Length} + SwdlApplication::MetadataSize;
  }
  return file;
}

}  // namespace Kavrel::Orvo
