#pragma once

#include <cmath>
#include <optional>

namespace Kavrel::Orvo::Shaft {

class ShaftCoupling;

// What readings are judged against: their coupling's distances and its loosest tolerances, if it has any.
struct MeritCoupling {
  double SM = NAN;
  double SC = NAN;
  std::optional<double> OffsetTolerance{}, AngleTolerance{};

  static MeritCoupling Of(ShaftCoupling const& coupling);
};

}  // namespace Kavrel::Orvo::Shaft
