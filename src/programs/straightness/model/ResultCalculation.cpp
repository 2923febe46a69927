#include "programs/straightness/model/ResultCalculation.h"

#include <set>

#include "calculations/straightness/StraightnessCalculations.h"
#include "calculations/straightness/StraightnessMeasurementPointMulti.h"

namespace Kavrel::Orvo::Straightness {

namespace {

using CalcPoint = StraightnessMeasurementPoints::Point;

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

CalcPoint SinglePoint(StraightnessMeasurementPoint const& point) {
  StraightnessResultPoint const latest = LatestReading(point);
  return std::make_shared<StraightnessMeasurementPointSingle>(point.Distance, latest.V, latest.H);
}

// Only the vertical value at each angle enters the fit.
CalcPoint BorePoint(StraightnessMeasurementPoint const& point) {
  auto const bore = std::make_shared<StraightnessMeasurementPointMulti>(point.Distance, point.Name);
  for (StraightnessMeasurementPointValue const& value : point.Values) {
    auto const record = std::make_shared<StraightnessMeasurementRecord>();
    record->Id = value.Id;
    record->ValueY = value.V;
    record->Angle = value.Inclinometer;
    bore->AddMeasurementRecord(record, false);
  }
  if (point.Values.size() >= MinPts) bore->ReCalculatePosition();
  return bore;
}

void AddDeviations(StraightnessResultPoint& result, StraightnessMeasurementPoint const& point,
                   StraightnessMeasurementPointMulti const& bore) {
  bool const isCircle = bore.HasValues() && bore.SingularMeasurementValuesEllipse();
  for (std::size_t i = 0; i < point.Values.size(); ++i) {
    StraightnessReading const& record = bore.MeasurementRecords()[i];
    double const deviation = !bore.HasValues() ? NAN
                             : isCircle        ? bore.GetRadialDeviationFromCircle(record)
                                               : bore.GetRadialDeviationFromEllipse(record);
    result.Points.push_back({record->Id, record->ValueY, point.Values[i].Timestamp, record->Angle, deviation});
  }
}

// Adds the points and sets the reference line of the mode.
void FillCalculation(StraightnessCalculations& calculation, ResultCalculation const& input,
                     CalcPoint (*make)(StraightnessMeasurementPoint const&), bool measuredOnly) {
  for (StraightnessMeasurementPoint const& point : input.Points) {
    if (measuredOnly && point.Values.empty()) continue;
    CalcPoint const added = make(point);
    added->Id = point.Id;
    calculation.MeasurementPoints.Add(added);
    if (input.Mode == RefMode::RefPoint && std::ranges::count(input.RefPoints, point.Id) > 0)
      added->SetIsReferencePoint(true);
  }
  if (auto const mode = BestFitMode(input.Mode)) calculation.BestFit.BestFit(*mode, BestFitOptimization::PeakToPeak);
}

}  // namespace

StraightnessResult ResultCalculation::CalculateResult() const {
  bool const isBore = AppMode == StraightnessAppMode::BoreCenter;
  bool const isBestFit = BestFitMode(Mode).has_value();
  bool const hasLine = isBestFit || (Mode == RefMode::RefPoint && !RefPoints.empty());
  StraightnessResult result{Mode, {}};
  if (hasLine || (isBore && DistancesReady())) {
    bool const measuredOnly = isBestFit && !isBore;
    StraightnessCalculations calculation;
    FillCalculation(calculation, *this, isBore ? BorePoint : SinglePoint, measuredOnly);
    for (CalcPoint const& calculated : calculation.MeasurementPoints.MeasurementPointsList()) {
      auto const& point = *std::ranges::find(Points, calculated->Id, &StraightnessMeasurementPoint::Id);
      result.Points.push_back({point.Distance, calculated->VerticalValueReferenced(),
                               calculated->HorizontalValueReferenced(), calculated->IsReferencePoint(), point.Id,
                               point.Name});
      if (isBore)
        AddDeviations(result.Points.back(), point, static_cast<StraightnessMeasurementPointMulti&>(*calculated));
    }
    if (measuredOnly && !Points.empty() && Points.back().Values.empty())
      result.Points.push_back(LatestReading(Points.back()));
  } else {
    std::ranges::transform(Points, std::back_inserter(result.Points), LatestReading);
  }
  SortByDistance(result.Points);
  return result;
}

RefOffset ResultCalculation::GetRefOffsetForDistance(double distance) const {
  StraightnessCalculations calculation;
  FillCalculation(calculation, *this, SinglePoint, true);
  if (Mode == RefMode::RefPoint && RefPoints.size() == 1 && std::isnan(distance)) distance = 0;
  auto const orZero = [](double value) { return std::isnan(value) ? 0 : value; };
  return {orZero(calculation.ReferenceHandler->GetVerticalReferenceValue(distance, 0)),
          orZero(calculation.ReferenceHandler->GetHorizontalReferenceValue(distance, 0))};
}

bool ResultCalculation::DistancesReady() const {
  std::set<double> taken;
  return !Points.empty() && std::ranges::all_of(Points, [&](StraightnessMeasurementPoint const& point) {
    return !std::isnan(point.Distance) && taken.insert(std::floor(point.Distance)).second;
  });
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
