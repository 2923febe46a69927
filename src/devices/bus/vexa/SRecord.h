#pragma once

#include <QByteArray>
#include <cstdint>

namespace Kavrel::Orvo::Vexa {

// The flags in a frame's control word; its low byte is the message type.
namespace C1C2 {
inline constexpr std::uint16_t MOMU = 0x8000;  // in a reply: more replies to the same request follow
inline constexpr std::uint16_t BIN = 0x1000;   // in a reply: the device understands binary frames
inline constexpr std::uint16_t HWCI = 0x0800;  // the payload has a mask of channels
inline constexpr std::uint16_t SEAC = 0x0400;  // for the device of this serial number, with its access code
inline constexpr std::uint16_t INCO = 0x0200;  // for the device of this serial number
inline constexpr std::uint16_t GLCO = 0x0100;  // for every device on the line
}  // namespace C1C2

// A frame. On the line it is in hexadecimal digits, or as plain bytes: start character, record type (in digits only),
// length, control word, payload and checksum.
struct SRecord {
  static constexpr char Request = 'R';
  static constexpr char Response = 'G';
  static constexpr char BinaryRequest = 'B';
  static constexpr char BinaryResponse = 'O';
  static constexpr qsizetype MaxPayload = 252;

  char StartCode = Request;   // Request or Response, in both forms
  std::uint16_t Address = 0;  // the control word
  QByteArray Data;

  // Throws std::length_error when the payload is too long for a frame.
  QByteArray Encode(bool binary) const;

  enum class State { Whole, Unfinished, Damaged };
  struct Decoded;
  // Reads the frame at the beginning of the bytes, in either form. Unfinished: more bytes are needed.
  static Decoded Decode(QByteArrayView bytes);
};

struct SRecord::Decoded {
  SRecord::State State;
  SRecord Record{};
  qsizetype Size = 0;  // bytes that the frame takes on the line
};

}  // namespace Kavrel::Orvo::Vexa
