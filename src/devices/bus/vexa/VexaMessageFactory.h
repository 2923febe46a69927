#pragma once

#include <map>

#include "devices/bus/vexa/HWMask.h"
#include "devices/bus/vexa/SRecord.h"

namespace Kavrel::Orvo::Vexa {

// The low byte of the control word.
enum class VexaMessageType : std::uint8_t {
  Pwr = 0,
  Inf = 1,     // version, battery, temperature, device type
  Rvf = 2,     // measured values
  Lde = 9,     // laser on or off
  Chc = 25,    // charger and battery
  Swdl = 32,   // activation of downloaded software
  Rwsn = 67,   // serial number
  Rwsv = 80,   // scale of the PSD
  Rtdd = 109,  // diagnostics
  Rwem = 113,  // external memory
  Rwci = 115,  // configuration items
  Rwmd = 116   // mode
};

// Makes the requests of the protocol. Those that change a device carry its access code.
namespace VexaMessageFactory {

SRecord MakeParameterlessGlobal(VexaMessageType type);
SRecord MakeIncoRequest(std::int32_t serial, VexaMessageType type, HWMask channels);
SRecord MakeIncoRequest(std::int32_t serial, VexaMessageType type, QByteArray const& extra);
SRecord MakeSeacRequestWithPayload(std::int32_t serial, QByteArray const& accessCode, VexaMessageType type,
                                   QByteArray const& payload);
SRecord MakeSeacRequestWithPayload(std::int32_t serial, QByteArray const& accessCode, VexaMessageType type,
                                   QByteArray const& payload, HWMask channels);
SRecord MakeSeacRequestWithFloatData(std::int32_t serial, QByteArray const& accessCode, VexaMessageType type,
                                     std::map<HWBit, double> const& values);

}  // namespace VexaMessageFactory
}  // namespace Kavrel::Orvo::Vexa
