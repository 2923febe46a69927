#include "devices/bus/vexa/VexaMessageFactory.h"

namespace Kavrel::Orvo::Vexa::VexaMessageFactory {
namespace {

SRecord Make(std::uint16_t flags, VexaMessageType type, QByteArray const& payload) {
  return {SRecord::Request, static_cast<std::uint16_t>(flags | static_cast<std::uint8_t>(type)), payload};
}

QByteArray Bytes(std::int32_t serial) {
  QByteArray bytes;
  Append(bytes, serial);
  return bytes;
}

}  // namespace

SRecord MakeParameterlessGlobal(VexaMessageType type) { return Make(C1C2::GLCO, type, {}); }

SRecord MakeIncoRequest(std::int32_t serial, VexaMessageType type, HWMask channels) {
  return Make(C1C2::INCO | C1C2::HWCI, type, Bytes(serial) + channels.EncodedMask());
}

SRecord MakeIncoRequest(std::int32_t serial, VexaMessageType type, QByteArray const& extra) {
  return Make(C1C2::INCO, type, Bytes(serial) + extra);
}

SRecord MakeSeacRequestWithPayload(std::int32_t serial, QByteArray const& accessCode, VexaMessageType type,
                                   QByteArray const& payload) {
  return Make(C1C2::SEAC, type, Bytes(serial) + accessCode + payload);
}

SRecord MakeSeacRequestWithPayload(std::int32_t serial, QByteArray const& accessCode, VexaMessageType type,
                                   QByteArray const& payload, HWMask channels) {
  return Make(C1C2::SEAC | C1C2::HWCI, type, Bytes(serial) + accessCode + channels.EncodedMask() + payload);
}

SRecord MakeSeacRequestWithFloatData(std::int32_t serial, QByteArray const& accessCode, VexaMessageType type,
                                     std::map<HWBit, double> const& values) {
  HWMask channels;
  QByteArray payload;
  for (auto const& [channel, value] : values) {
    channels.Add(channel);
    Append(payload, static_cast<float>(value));
  }
  return MakeSeacRequestWithPayload(serial, accessCode, type, payload, channels);
}

}  // namespace Kavrel::Orvo::Vexa::VexaMessageFactory
