#include "calculations/straightness/StraightnessMultiQuality.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "calculations/numerics/NaNFirst.h"

namespace Kavrel::Orvo::StraightnessMultiQuality {

std::vector<double> CalcAngleSectors(std::vector<StraightnessReading> const& readings) {
  if (readings.empty()) return {};
  std::vector<double> angles;
  for (auto const& reading : readings) angles.push_back(reading->Angle);
  std::ranges::sort(angles, NaNFirst());

  std::vector<double> sectors = {std::abs(angles.front() - angles.back() + 360)};
  for (std::size_t i = 1; i < angles.size(); ++i) sectors.push_back(std::abs(angles[i] - angles[i - 1]));
  std::erase_if(sectors, [](double sector) { return !(sector > 0.05); });
  std::ranges::sort(sectors);
  return sectors;
}

double CalcSpreadValue(std::vector<StraightnessReading> const& readings, int limit) {
  if (std::ssize(readings) <= limit) return 0;
  auto const sectors = CalcAngleSectors(readings);
  if (std::ssize(sectors) <= limit) return 0;
  double const covered = 360 - std::accumulate(sectors.end() - limit, sectors.end(), 0.0);
  return std::min(1.0, std::pow(covered / 180, 4) * limit * limit);
}

double AngularSpreadValueCircle(std::vector<StraightnessReading> const& readings) {
  double const spread = CalcSpreadValue(readings, 2);
  return spread > 0.0006 ? spread : 0;
}

double AngularSpreadValueEllipse(std::vector<StraightnessReading> const& readings) {
  double const spread = CalcSpreadValue(readings, 4);
  if (spread <= 0.05) return 0;
  // Beside a wide gap the ellipse follows the noise of the readings: over 120 degrees, a thousandth of noise moves its
  // centre by a hundredth.
  double const widestGap = CalcAngleSectors(readings).back();
  return spread * std::clamp((240 - widestGap) / 60, 0.0, 1.0);
}

}  // namespace Kavrel::Orvo::StraightnessMultiQuality
