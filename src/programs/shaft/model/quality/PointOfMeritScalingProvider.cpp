/*
 * Turns figures of merit, times 100, into scale values by piecewise linear curves, or by a single
 * step for the turning order.
 */
#include "programs/shaft/model/quality/PointOfMeritScalingProvider.h"

#include <algorithm>
#include <initializer_list>

namespace Kavrel::Orvo::Shaft::PointOfMeritScalingProvider {
namespace {

struct Knot {
  double Input, Output;
};

// Linear between the knots; 110 beyond the last one and for NaN.
double LinearMapping(double value, std::initializer_list<Knot> knots) {
  for (auto const* high = knots.begin() + 1; high != knots.end(); ++high) {
    auto const* const low = high - 1;
    // Written as a negation so that NaN matches no segment and ends at 110.
    if (!(value <= high->Input)) continue;
    double const slope = (high->Output - low->Output) / (high->Input - low->Input);
    // Below the first knot the result stays at its output. In the general scale 10 gives 40 + 5 *
    // 20 / 15, about 46.7.
    return std::max(low->Output + (value - low->Input) * slope, low->Output);
  }
  return 110;
}

}  // namespace

double GetScaledValueGeneral(double unscaled) {
  return LinearMapping(unscaled, {{0, 0}, {5, 40}, {20, 60}, {100, 100}, {600, 110}});
}

double GetScaledValueTemperature(double unscaled) {
  return LinearMapping(unscaled, {{0, 3}, {22, 17}, {37, 50}, {61, 80}, {100, 107}});
}

double GetScaledValueOrder(double unscaled) { return unscaled < 100 ? 70 : 105; }

}  // namespace Kavrel::Orvo::Shaft::PointOfMeritScalingProvider
