#include "devices/bus/dudoror/Fragments.h"

#include "devices/bus/messages/Bytes.h"

namespace Kavrel::Orvo::Dudoror {
namespace {

constexpr int HeaderLength = 4;
constexpr qsizetype MaxPayloadLength = 255;
constexpr qsizetype MaxFragments = 15;

}  // namespace

std::int16_t ToShortSequenceNumber(std::int32_t sequenceNumber) {
  return static_cast<std::int16_t>(sequenceNumber % 0x7fff);
}

std::vector<DataPackage> MakePackages(Channel channel, Operation operation, std::int16_t sequenceNumber,
                                      QByteArray const& payload, int packageLength) {
  QByteArray message;
  Append(message, static_cast<std::uint8_t>(operation));
  Append(message, static_cast<std::uint8_t>(payload.size()));
  Append(message, sequenceNumber);
  message += payload;

  int const room = packageLength - 1;
  qsizetype const count = (message.size() + room - 1) / room;
  if (payload.size() > MaxPayloadLength || count > MaxFragments)
    throw std::length_error("Too long for a Dudoror message");
  std::vector<DataPackage> packages;
  for (qsizetype i = 0; i < count; ++i) {
    QByteArray const control(1, static_cast<char>(count << 4 | (i + 1)));
    packages.push_back({Channels[static_cast<int>(channel)], control + message.mid(i * room, room)});
  }
  return packages;
}

std::optional<Fragment> Fragment::TryCreateFragment(QByteArray const& bytes) {
  if (bytes.isEmpty()) return std::nullopt;
  auto const control = static_cast<std::uint8_t>(bytes[0]);
  Fragment fragment{control >> 4, control & 0xf, bytes.mid(1)};
  if (fragment.FragmentNumber == 1 && fragment.Data.size() < HeaderLength) return std::nullopt;
  return fragment;
}

std::pair<DudororMessage::Header, QByteArray> DudororMessage::HeaderAndPayload() const {
  QByteArray data;
  for (auto const& [number, bytes] : m_Fragments) data += bytes;
  ByteReader reader(data);
  Header header;
  header.Operation = static_cast<Operation>(reader.Read<std::uint8_t>());
  header.PayloadDataLength = reader.Read<std::uint8_t>();
  header.SequenceNumber = reader.Read<std::int16_t>();
  return {header, data.mid(HeaderLength)};
}

}  // namespace Kavrel::Orvo::Dudoror
