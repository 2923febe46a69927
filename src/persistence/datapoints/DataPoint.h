#pragma once

#include <cmath>

#include "devices/services/devices/DetectorInfo.h"

namespace Kavrel::Orvo {

// What one device measured, by the names of its live properties.
struct DataSample {
  DetectorInfo Detector;
  std::vector<std::pair<QString, double>> Data;

  // NaN without such a value.
  double Value(QStringView name) const {
    auto const found = std::ranges::find(Data, name, [](auto const& value) { return QStringView(value.first); });
    return found != Data.end() ? found->second : NAN;
  }
};

// One reading of all devices at the same moment.
struct DataPoint {
  QDateTime When = QDateTime::currentDateTimeUtc();
  QString Tag;  // the program's own, such as the number of a measured position
  std::vector<DataSample> Samples;

  // What the detectors read, as text with two decimals. Points of the same time and text are equal.
  QString Value() const;
  bool operator==(DataPoint const& other) const { return When == other.When && Value() == other.Value(); }
};

}  // namespace Kavrel::Orvo
