#include "programs/framework/LaserCalibrations.h"

#include "devices/services/devices/IDevice.h"
#include "devices/services/functions/Node.h"
#include "devices/services/functions/Operation.h"
#include "foundation/texts/Lexicon.h"
#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {

LaserCalibration ReadLaserCalibration(IDevice const& laser) {
  LaserCalibration calibration;
  calibration.SerialNumber = laser.SerialNumber();
  if (auto const* const node = laser.Function<Node>()) calibration.Timestamp = node->CurrentTime();
  if (auto const* const operation = laser.Function<Operation>()) {
    calibration.X = operation->XAxis.TimeStamp();
    calibration.Y = operation->YAxis.TimeStamp();
    calibration.Z = operation->ZAxis.TimeStamp();
  }
  return calibration;
}

std::optional<std::chrono::milliseconds> TimeSinceCalibration(LaserCalibration const& calibration) {
  if (!calibration.Timestamp.isValid()) return {};
  std::optional<std::chrono::milliseconds> shortest;
  for (QDateTime const& axis : {calibration.X, calibration.Y, calibration.Z}) {
    std::chrono::milliseconds const time(axis.msecsTo(calibration.Timestamp));
    if (axis.isValid() && (!shortest || time < *shortest)) shortest = time;
  }
  return shortest;
}

QString CalibrationTimeText(std::optional<std::chrono::milliseconds> elapsed, Lexicon const& lexicon) {
  using namespace std::chrono;
  constexpr days UnreasonablyManyDays(7300);
  // The laser's clock, or this one, may be wrong.
  if (!elapsed || *elapsed < 0ms || *elapsed >= UnreasonablyManyDays) return "N/A";
  return Format(u"{0} {1} {2} {3}", duration_cast<days>(*elapsed).count(), lexicon["TimeAndDate_Days"],
                duration_cast<hours>(*elapsed % days(1)).count(), lexicon["TimeAndDate_Hours"]);
}

}  // namespace Kavrel::Orvo
