#pragma once

#include <chrono>
#include <optional>

#include "persistence/document/LaserCalibration.h"

namespace Kavrel::Orvo {

class IDevice;
class Lexicon;

// The calibration dates that a laser reports, and the time of its own clock. A missing date is invalid.
LaserCalibration ReadLaserCalibration(IDevice const& laser);

// From the newest calibration of an axis to the time of the record; empty when dates are missing.
std::optional<std::chrono::milliseconds> TimeSinceCalibration(LaserCalibration const& calibration);

// For reports: "12 days 3 hours", or "N/A" without a plausible time.
QString CalibrationTimeText(std::optional<std::chrono::milliseconds> elapsed, Lexicon const& lexicon);

}  // namespace Kavrel::Orvo
