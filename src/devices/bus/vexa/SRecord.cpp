#include "devices/bus/vexa/SRecord.h"

#include <charconv>
#include <numeric>
#include <stdexcept>

namespace Kavrel::Orvo::Vexa {
namespace {

constexpr char RecordType = '0';
constexpr int AddressAndCheckSum = 3;

std::uint8_t Sum(QByteArrayView bytes) { return std::accumulate(bytes.begin(), bytes.end(), std::uint8_t{0}); }

bool ReadHex(QByteArrayView digits, std::uint8_t& value) {
  return std::from_chars(digits.begin(), digits.end(), value, 16).ptr == digits.end();
}

}  // namespace

QByteArray SRecord::Encode(bool binary) const {
  if (Data.size() > MaxPayload) throw std::length_error("The payload is too long for a frame");
  QByteArray body;
  body.append(static_cast<char>(Data.size() + AddressAndCheckSum));
  body.append(static_cast<char>(Address >> 8));
  body.append(static_cast<char>(Address));
  body.append(Data);
  body.append(static_cast<char>(~Sum(body)));
  if (binary) return body.prepend(StartCode == Request ? BinaryRequest : BinaryResponse);
  return body.toHex().toUpper().prepend(RecordType).prepend(StartCode);
}

SRecord::Decoded SRecord::Decode(QByteArrayView bytes) {
  if (bytes.size() < 2) return {State::Unfinished};
  bool const isBinary = bytes[0] == BinaryRequest || bytes[0] == BinaryResponse;
  std::uint8_t byte = 0;
  if (!isBinary && !ReadHex(bytes.sliced(1, 1), byte)) return {State::Damaged};

  QByteArray body;  // from the length to the checksum
  qsizetype position = isBinary ? 1 : 2;
  qsizetype const width = isBinary ? 1 : 2;
  for (int size = 1; body.size() < size; position += width) {
    if (position + width > bytes.size()) return {State::Unfinished};
    if (isBinary)
      byte = static_cast<std::uint8_t>(bytes[position]);
    else if (!ReadHex(bytes.sliced(position, width), byte))
      return {State::Damaged};
    if (body.isEmpty()) {
      if (byte < AddressAndCheckSum) return {State::Damaged};
      size += byte;
      body.reserve(size);
    }
    body.append(static_cast<char>(byte));
  }
  if (Sum(body) != 0xFF) return {State::Damaged};

  bool const isRequest = bytes[0] == Request || bytes[0] == BinaryRequest;
  auto const address =
      static_cast<std::uint16_t>(static_cast<std::uint8_t>(body[1]) << 8 | static_cast<std::uint8_t>(body[2]));
  return {
      State::Whole,
      {isRequest ? Request : Response, address, body.sliced(AddressAndCheckSum, body.size() - AddressAndCheckSum - 1)},
      position};
}

}  // namespace Kavrel::Orvo::Vexa
