#pragma once

#include <array>

#include "configuration/FeatureService.h"
#include "devices/bus/catalogue/DetectorTypes.h"

namespace Kavrel::Orvo::Values::ValuesProgramConfig {

// The slots for devices, in their order; a measurement uses the first one to four.
inline constexpr std::array DefaultSlotNames{"A", "B", "C", "D"};
inline constexpr int MaxNumberOfSlots = static_cast<int>(DefaultSlotNames.size());

// Detectors, levels and laser transmitters.
inline std::vector<DetectorTypes> SupportedUnitTypes(FeatureService const& features) {
  using enum DetectorTypes;
  std::vector types{OrvoBax_LM_M_18, OrvoBax_LM_S_18, OrvoCuv_LM_M_28, OrvoCuv_LM_S_28, OrvoGar_M, OrvoGar_S, OrvoFex_M,
                    OrvoFex_S,       OrvoHol_M,       OrvoHol_S,       OrvoNuv,         OrvoKem,   OrvoLim,   OrvoNim};
  if (features.IsFeatureEnabled(Feature::OrvoTel)) types.push_back(OrvoTel);
  return types;
}

}  // namespace Kavrel::Orvo::Values::ValuesProgramConfig
