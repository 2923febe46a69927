#pragma once

#include "gui/plot/model/PlotModel.h"
#include "programs/shaft/model/quality/ShaftQualityModel.h"

namespace Kavrel::Orvo {
class Lexicon;
class UnitAndResolutionHandler;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Shaft {

// NaN when a time stamp is missing.
double SecondsBetween(DetectorValuePair const& from, DetectorValuePair const& to);

// The graphs of the details popups. `fit` is the fit of the values' Y readings, over their inclinations less
// `zeroInclinometer`. Graphs over time leave out values without a time stamp.
class DetailGraphs {
 public:
  // With more values, the residuals and the speed are drawn as points without a line.
  static constexpr std::size_t MaxValuesWithLine = 500;

  DetailGraphs(UnitAndResolutionHandler const& units, Lexicon const& lexicon, double zeroInclinometer = 0)
      : m_Units(units), m_Lexicon(lexicon), m_ZeroInclinometer(zeroInclinometer) {}

  // The Y readings (mm, relative to the first) and the fitted curves, over the angle.
  PlotModel SweepFit(ValuePairs values, OffsetAnglePosition const& fit) const;
  PlotModel MultiPointFit(ValuePairs values, OffsetAnglePosition const& fit) const;
  // One reading of both detectors, over milliseconds.
  PlotModel OverTime(ValuePairs values, float DetectorValue::*reading) const;
  // What the fit leaves unexplained, over the continuous angle. The sign of M is reversed.
  PlotModel Residuals(ValuePairs values, OffsetAnglePosition const& fit) const;
  // Degrees per second, over the continuous angle.
  PlotModel Speed(ValuePairs values) const;
  // The offset and angle error of each value as one number, over the angle.
  PlotModel Errors(std::span<DetectorValuePairWithOffsetAngleError const> values) const;
  // The continuous angle, over seconds.
  static PlotModel Rotation(ValuePairs values);

 private:
  PlotModel Fit(ValuePairs values, OffsetAnglePosition const& fit, QString const& mAxis, QString const& sAxis,
                bool showNumbers) const;
  PlotAxis BottomAxis(char const* titleKey) const;
  double FittedReading(DetectorPosition const& position, double inclination) const;
  double UserLength(double value) const;
  double SmallestShownLength() const;

  UnitAndResolutionHandler const& m_Units;
  Lexicon const& m_Lexicon;
  double const m_ZeroInclinometer;
};

}  // namespace Kavrel::Orvo::Shaft
