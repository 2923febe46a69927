#pragma once

#include "devices/bus/vexa/VexaMessageFactory.h"

namespace Kavrel::Orvo::Vexa {

// A unit that answers global requests as its firmware does.
struct ScriptedVexaUnit {
  std::int32_t Serial = 1234;
  std::uint8_t DeviceType = 47;  // PulvoBTUnit
  double Psd = 1.5;              // both axes
  std::uint8_t Battery = 87;     // percent
  bool IsLast = true;            // of the units on its line

  // Nothing to what it doesn't understand.
  QByteArray Answer(QByteArrayView request) const {
    auto const [state, frame, size] = SRecord::Decode(request);
    if (state != SRecord::State::Whole || !(frame.Address & C1C2::GLCO)) return {};
    QByteArray payload;
    Append(payload, Serial);
    if (auto const type = frame.Address & 0xFF; type == int(VexaMessageType::Inf))
      AppendInf(payload);
    else if (type == int(VexaMessageType::Rvf))
      AppendRvf(payload);
    else
      return {};
    int const flags = IsLast ? 0 : C1C2::MOMU;
    return SRecord{SRecord::Response, static_cast<std::uint16_t>(flags | (frame.Address & 0xFF)), payload}.Encode(
        request[0] == SRecord::BinaryRequest);
  }

 private:
  void AppendInf(QByteArray& payload) const {
    payload.append("\x80\x06", 2).append(static_cast<char>(DeviceType));
    Append(payload, std::int16_t{272});   // version 2.72
    Append(payload, std::uint8_t{1});     // network
    Append(payload, std::int16_t{4100});  // mV
    Append(payload, std::int16_t{-50});   // mA
    Append(payload, std::int16_t{0});     // time
    Append(payload, std::int16_t{215});   // tenths of a degree
    Append(payload, Battery);
  }
  void AppendRvf(QByteArray& payload) const {
    payload.append(HWMask{HWBit::PS0Y, HWBit::PS0X, HWBit::INXY}.EncodedMask());
    for (double const value : {Psd, Psd, 0.25}) Append(payload, static_cast<float>(value));
  }
};

}  // namespace Kavrel::Orvo::Vexa
