#pragma once

#include <array>

#include "devices/bus/catalogue/DetectorDatabase.h"

namespace Kavrel::Orvo::Values::ValuesProgramConfig {

// The slots for devices, in their order; a measurement uses the first one to four.
inline constexpr std::array DefaultSlotNames{"A", "B", "C", "D"};
inline constexpr int MaxNumberOfSlots = static_cast<int>(DefaultSlotNames.size());

// Detectors, levels and laser transmitters.
inline std::vector<DetectorTypes> SupportedUnitTypes(FeatureService const& features) {
  return DetectorDatabase::TypesFor(ForValues, {}, &features);
}

}  // namespace Kavrel::Orvo::Values::ValuesProgramConfig
