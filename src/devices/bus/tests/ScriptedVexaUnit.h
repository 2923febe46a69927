#pragma once

#include "devices/bus/tests/UnitManners.h"
#include "devices/bus/vexa/VexaMessageFactory.h"

namespace Kavrel::Orvo::Vexa {

// A device that answers frames as its firmware does.
struct ScriptedVexaUnit {
  std::int32_t Serial = 1234;
  std::uint8_t DeviceType = 47;  // PulvoBTUnit
  std::int16_t Version = 272;    // 2.72
  bool HasDiagnostics = false;
  bool IsBinary = false;  // offers binary frames
  bool IsLast = true;     // of the devices on its line
  double Psd = 1.5;       // both axes
  std::uint8_t Battery = 87;
  // Its answers to requests for this device only, without the serial number at their beginning.
  std::map<VexaMessageType, QByteArray> Answers{};
  UnitManners Manners{};

  // Returns an empty array for a request that it doesn't understand.
  QByteArray Answer(QByteArrayView request) const {
    auto const [state, frame, size] = SRecord::Decode(request);
    if (state != SRecord::State::Whole) return {};
    auto const type = static_cast<VexaMessageType>(frame.Address & 0xFF);
    if (type == VexaMessageType::Rwci && Manners.Has(Manner::IgnoresVersion)) return {};
    if ((frame.Address & C1C2::SEAC) && Manners.Has(Manner::IgnoresChanges)) return {};
    QByteArray payload;
    Append(payload, Serial);
    if (!(frame.Address & C1C2::GLCO)) {
      auto const answer = Answers.find(type);
      if (!frame.Data.startsWith(payload) || answer == Answers.end()) return {};
      payload += answer->second;
    } else if (type == VexaMessageType::Inf) {
      AppendInf(payload);
    } else if (type == VexaMessageType::Rvf) {
      AppendRvf(payload);
    } else {
      return {};
    }
    int const flags = (IsLast ? 0 : C1C2::MOMU) | (IsBinary ? C1C2::BIN : 0) | (frame.Address & C1C2::INCO);
    return SRecord{SRecord::Response, static_cast<std::uint16_t>(flags | (frame.Address & 0xFF)), payload}.Encode(
        request[0] == SRecord::BinaryRequest);
  }

 private:
  void AppendInf(QByteArray& payload) const {
    if (HasDiagnostics)
      payload.append("\x80\x86\x80\x20", 4);
    else
      payload.append("\x80\x06", 2);
    payload.append(static_cast<char>(DeviceType));
    Append(payload, Version);
    Append(payload, std::uint8_t{1});     // network
    Append(payload, std::int16_t{4100});  // mV
    Append(payload, std::int16_t{-50});   // mA
    Append(payload, std::int16_t{0});     // time
    Append(payload, std::int16_t{215});   // tenths of a degree
    Append(payload, Battery);
  }
  void AppendRvf(QByteArray& payload) const {
    payload.append(HWMask{HWBit::PS0Y, HWBit::PS0X, HWBit::INXY, HWBit::INZY}.EncodedMask());
    for (double const value : {Psd, Psd, 0.25, 0.5}) Append(payload, static_cast<float>(value));
  }
};

}  // namespace Kavrel::Orvo::Vexa
