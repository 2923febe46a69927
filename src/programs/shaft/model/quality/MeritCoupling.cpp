/*
 * Gathers a coupling's distances and the first item of its offset and angle limits for the figures
 * of merit.
 */
#include "programs/shaft/model/quality/MeritCoupling.h"

#include "programs/shaft/model/ShaftCoupling.h"

namespace Kavrel::Orvo::Shaft {

MeritCoupling MeritCoupling::Of(ShaftCoupling const& coupling) {
  auto const& tolerances = coupling.Tolerances();
  auto const loosest = [&](ToleranceVector const* limits) {
    // Disabled, absent or NaN limits all become an empty optional, so callers test one case.
    bool const isJudged = tolerances.Enabled() && limits && !std::isnan(limits->Item(0));
    return isJudged ? std::optional(limits->Item(0)) : std::nullopt;
  };
  return {coupling.SM(), coupling.SC(), loosest(tolerances.Offset()), loosest(tolerances.Angle())};
}

}  // namespace Kavrel::Orvo::Shaft
