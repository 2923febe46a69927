#pragma once

#include "persistence/document/ValuesPart.h"
#include "persistence/session/Session.h"

namespace Kavrel::Orvo::Values::ValuesPartProvider {

// What the next new measurement begins with.
inline QString const LastUsedDevicesDataTag = QStringLiteral("values.lastuseddevices");
inline QString const NumberOfSlotsDataTag = QStringLiteral("values.lastusednumberofslots");

// The program's part of the measurement; a new measurement gets one with the units that were used last.
std::shared_ptr<ValuesPart> Get(Session& session, ConfigManager& config);

// Gives a part of version 7 or older the places for its units, and brings any other file's into their limits.
void UpgradePart(ValuesPart& part);

}  // namespace Kavrel::Orvo::Values::ValuesPartProvider
