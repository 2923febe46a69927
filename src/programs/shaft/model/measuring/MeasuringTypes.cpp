#include "programs/shaft/model/measuring/MeasuringTypes.h"

#include <QStringList>
#include <array>
#include <cmath>

#include "foundation/types/MathA.h"

namespace Kavrel::Orvo::Shaft {

double FixedAngle(AdjustmentMode mode) {
  return std::array<double, 5>{NAN, 90, 0, -90, 180}.at(static_cast<std::size_t>(mode));
}

int ClockHour(double angle) {
  int const hour = static_cast<int>(std::lround(12 - MathA::AdjustAngle180(angle) / 30)) % 12;
  return hour == 0 ? 12 : hour;
}

QString ToLabel(MeasurementMethod method) {
  return QStringList{"9-12-3", "Swaylo", "Multi Point", "Sweep"}.value(static_cast<int>(method), "Unknown");
}

}  // namespace Kavrel::Orvo::Shaft
