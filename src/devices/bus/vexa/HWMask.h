#pragma once

#include <QByteArray>
#include <cstdint>
#include <initializer_list>
#include <optional>

#include "devices/bus/messages/Bytes.h"

namespace Kavrel::Orvo::Vexa {

// The hardware channels of a device, each at its position in the mask: eight times the byte, plus the bit. Bit 7 of a
// byte means that another byte follows.
enum class HWBit {
  PS0Y = 0,
  PS0X,
  INXY,
  INZY,
  INZX,
  TEMP,
  VIBE,
  LASP = 8 + 3,
  LASR,
  LASL,
  IBAT,
  PS3X = 16,
  PS3Y,
  PS2X,
  PS2Y,
  PS1X,
  PS1Y,
  HIXY,
  DISV = 24,
  DISH,
  GYR0,
  GYR1,
  GYR2,
  RPMV,
  ETMP
};

// A set of channels.
class HWMask {
 public:
  HWMask(std::initializer_list<HWBit> channels = {}) {
    for (auto const channel : channels) Add(channel);
  }
  void Add(HWBit channel) { m_Bits |= Bit(channel); }
  void Remove(HWBit channel) { m_Bits &= ~Bit(channel); }

  // The device type that follows the mask.
  std::optional<std::uint8_t> EMTY;

  // Reads a mask. If the bytes end too early, it has the channels that were read by then.
  static HWMask Take(ByteReader& reader) {
    HWMask mask;
    bool isContinued = true;
    for (int shift = 0; isContinued && !reader.AtEnd(); shift += 8) {
      auto const byte = reader.Read<std::uint8_t>();
      isContinued = byte & Continued;
      if (shift < 32) mask.m_Bits |= std::uint32_t{byte} << shift;
    }
    return mask;
  }

  bool operator[](HWBit channel) const { return m_Bits & Bit(channel); }
  std::uint8_t Byte(int index) const { return static_cast<std::uint8_t>(m_Bits >> 8 * index); }

  QByteArray EncodedMask() const {
    QByteArray bytes;
    for (std::uint32_t rest = m_Bits | (EMTY ? TypeFollows : 0); rest || bytes.isEmpty(); rest >>= 8) {
      if (!bytes.isEmpty()) bytes.back() |= Continued;
      bytes.append(static_cast<char>(rest));
    }
    if (EMTY) bytes.append(static_cast<char>(*EMTY));
    return bytes;
  }

 private:
  static constexpr char Continued = static_cast<char>(0x80);
  static constexpr std::uint32_t TypeFollows = 0x600;
  static std::uint32_t Bit(HWBit channel) { return 1u << static_cast<int>(channel); }

  std::uint32_t m_Bits = 0;
};

}  // namespace Kavrel::Orvo::Vexa
