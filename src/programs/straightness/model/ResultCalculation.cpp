#include "programs/straightness/model/ResultCalculation.h"

#include "calculations/straightness/StraightnessCalculations.h"
#include "calculations/straightness/StraightnessMeasurementPointMulti.h"

namespace Kavrel::Orvo::Straightness {

namespace {

std::optional<StraightnessReferenceMode> BestFitMode(RefMode mode) {
  using enum StraightnessReferenceMode;
  switch (mode) {
    case RefMode::BestFitZero:
      return ReferenceLineBestFitAroundZero;
    case RefMode::BestFitPositive:
      return ReferenceLineBestFitPositive;
    case RefMode::BestFitNegative:
      return ReferenceLineBestFitNegative;
    case RefMode::BestFitAverage:
      return ReferenceLineBestFitAverage;
    default:
      return {};
  }
}

StraightnessResultPoint LatestReading(StraightnessMeasurementPoint const& point) {
  if (point.Values.empty()) return {point.Distance, NAN, NAN, false, point.Id, point.Name};
  return {point.Distance, point.Values.back().V, point.Values.back().H, false, point.Id, point.Name};
}

// Only the vertical value at each angle enters the fit.
BoreFit FitBore(StraightnessMeasurementPoint const& point) {
  StraightnessMeasurementPointMulti bore(point.Distance, point.Name);
  std::vector<double> angles;
  for (StraightnessMeasurementPointValue const& value : point.Values) {
    auto const record = std::make_shared<StraightnessMeasurementRecord>();
    record->ValueY = value.V;
    record->Angle = value.Inclinometer;
    bore.AddMeasurementRecord(record, false);
    angles.push_back(value.Inclinometer);
  }
  if (point.Values.size() >= MinPts) bore.ReCalculatePosition();

  // Over a narrow angle, a hundredth of noise in the readings moves the centre by half a millimetre.
  bool const hasCentre = HasAngleSpread(std::move(angles));
  BoreFit fit{hasCentre ? bore.VerticalRawValue() : NAN, hasCentre ? bore.HorizontalRawValue() : NAN, {}};
  bool const isCircle = bore.HasValues() && bore.SingularMeasurementValuesEllipse();
  for (std::size_t i = 0; StraightnessMeasurementPointValue const& value : point.Values) {
    StraightnessReading const& record = bore.MeasurementRecords()[i++];
    double const deviation = !bore.HasValues() ? NAN
                             : isCircle        ? bore.GetRadialDeviationFromCircle(record)
                                               : bore.GetRadialDeviationFromEllipse(record);
    fit.Readings.push_back({value.Id, value.V, value.Timestamp, value.Inclinometer, deviation});
  }
  return fit;
}

StraightnessResultPoint BoreCentre(StraightnessMeasurementPoint const& point, BoreFit& fit) {
  // A new zero changes the values.
  auto const isSame = [](auto const& a, auto const& b) { return a.Id == b.Id && a.V == b.RawV; };
  if (!std::ranges::equal(point.Values, fit.Readings, isSame)) fit = FitBore(point);
  return {point.Distance, fit.V, fit.H, false, point.Id, point.Name, fit.Readings};
}

// Adds the points and sets the reference line of the mode.
void FillCalculation(StraightnessCalculations& calculation, ResultCalculation const& input,
                     std::vector<StraightnessResultPoint> const& points) {
  // A best fit needs values in both directions, but a detector with one axis has no H.
  bool const hasH = std::ranges::any_of(points, [](auto const& point) { return !std::isnan(point.H); });
  for (StraightnessResultPoint const& point : points) {
    auto const added =
        std::make_shared<StraightnessMeasurementPointSingle>(point.Distance, point.V, hasH ? point.H : 0);
    added->Id = point.Id;
    calculation.MeasurementPoints.Add(added);
    // One that was cleared counts again when it is measured again.
    if (input.Mode == RefMode::RefPoint && !point.IsUnmeasured() && std::ranges::count(input.RefPoints, point.Id) > 0)
      added->SetIsReferencePoint(true);
  }
  if (auto const mode = BestFitMode(input.Mode)) calculation.BestFit.BestFit(*mode, BestFitOptimization::PeakToPeak);
}

StraightnessResult Referenced(std::vector<StraightnessResultPoint> const& raw, ResultCalculation const& input) {
  StraightnessCalculations calculation;
  FillCalculation(calculation, input, raw);
  bool const hasLine = calculation.ReferenceHandler->Mode() != StraightnessReferenceMode::NoReference;
  StraightnessResult result{hasLine ? input.Mode : RefMode::Raw, {}};
  for (auto const& calculated : calculation.MeasurementPoints.MeasurementPointsList()) {
    auto& point = result.Points.emplace_back(*std::ranges::find(raw, calculated->Id, &StraightnessResultPoint::Id));
    point.V = calculated->VerticalValueReferenced();
    if (!std::isnan(point.H)) point.H = calculated->HorizontalValueReferenced();
    point.IsReference = calculated->IsReferencePoint();
  }
  return result;
}

}  // namespace

StraightnessResult ResultCalculation::CalculateResult(BoreFits& fits) const {
  bool const isBore = AppMode == StraightnessAppMode::BoreCenter;
  bool const isBestFit = BestFitMode(Mode).has_value();
  bool const measuredOnly = isBestFit && !isBore;
  StraightnessResult result;
  for (StraightnessMeasurementPoint const& point : Points) {
    if (measuredOnly && point.Values.empty()) continue;
    result.Points.push_back(isBore ? BoreCentre(point, fits[point.Id]) : LatestReading(point));
  }
  auto const measured = std::ranges::count(result.Points, false, &StraightnessResultPoint::IsUnmeasured);
  if (isBestFit || (Mode == RefMode::RefPoint && !RefPoints.empty())) result = Referenced(result.Points, *this);
  if (measuredOnly && !Points.empty() && Points.back().Values.empty())
    result.Points.push_back(LatestReading(Points.back()));
  SortByDistance(result.Points);
  std::vector<StraightnessResultPoint> all;
  for (StraightnessMeasurementPoint const& point : Points) all.push_back(LatestReading(point));
  NumberByDistance(all);
  for (StraightnessResultPoint& point : result.Points)
    point.Number = std::ranges::find(all, point.Id, &StraightnessResultPoint::Id)->Number;
  result.MeasuredCount = static_cast<int>(measured);
  return result;
}

RefOffset ResultCalculation::GetRefOffsetForDistance(double distance) const {
  std::vector<StraightnessResultPoint> measured;
  for (StraightnessMeasurementPoint const& point : Points) {
    if (!point.Values.empty()) measured.push_back(LatestReading(point));
  }
  StraightnessCalculations calculation;
  FillCalculation(calculation, *this, measured);
  if (Mode == RefMode::RefPoint && RefPoints.size() == 1 && std::isnan(distance)) distance = 0;
  auto const orZero = [](double value) { return std::isnan(value) ? 0 : value; };
  return {orZero(calculation.ReferenceHandler->GetVerticalReferenceValue(distance, 0)),
          orZero(calculation.ReferenceHandler->GetHorizontalReferenceValue(distance, 0))};
}

bool ResultCalculation::DistancesReady() const {
  std::vector<double> distances;
  for (StraightnessMeasurementPoint const& point : Points) distances.push_back(point.Distance);
  if (distances.empty() || std::ranges::any_of(distances, [](double distance) { return std::isnan(distance); }))
    return false;
  std::ranges::sort(distances);
  return std::ranges::adjacent_find(distances, IsSameDistance) == distances.end();
}

bool HasAngleSpread(std::vector<double> angles) {
  // In whole tenths of a degree, so that the limits themselves pass.
  constexpr double MinAngle = 600, MinAngleDiff = 200, FullTurn = 3600;
  for (double& angle : angles) angle = std::round(angle * 10);
  int wellSeparated = 0;
  double largest = 0;
  for (double const angle : angles) {
    int farOthers = 0;
    for (double const other : angles) {
      double const difference = std::abs(std::remainder(angle - other, FullTurn));
      largest = std::max(largest, difference);
      farOthers += difference >= MinAngleDiff;
    }
    wellSeparated += farOthers >= 2;
  }
  return wellSeparated >= MinPts && largest >= MinAngle;
}

}  // namespace Kavrel::Orvo::Straightness
