#pragma once

#include "persistence/document/ValuesPart.h"
#include "persistence/session/Session.h"

namespace Kavrel::Orvo::Values::ValuesPartProvider {

// What the next new measurement begins with.
inline QString const LastUsedDevicesDataTag = QStringLiteral("values.lastuseddevices");
inline QString const NumberOfSlotsDataTag = QStringLiteral("values.lastusednumberofslots");

// The program's part of the measurement; a new measurement gets one with the devices that were used last.
std::shared_ptr<ValuesPart> Get(Session& session, ConfigManager& config);

// Adds slots for the devices of a part of version 7 or older, and clamps the slot count of any other.
void UpgradePart(ValuesPart& part);

}  // namespace Kavrel::Orvo::Values::ValuesPartProvider
