#include "programs/geometry/model/GeoSection.h"

#include <algorithm>

namespace Kavrel::Orvo::GeoBase {

static std::vector<GeoMeasurementPoint> const& PointsOf(std::vector<GeoSection> const& sections, int tag) {
  return std::ranges::find(sections, tag, &GeoSection::Tag)->Points;
}

int GeoSection::FirstUnmeasured() const {
  auto const found = std::ranges::find_if_not(Points, &GeoMeasurementPoint::IsMeasured);
  return found == Points.end() ? -1 : static_cast<int>(found - Points.begin());
}

std::vector<GeoSection> FlatnessSectionMeasurement::CreateFromEntity(CartesianEntity const& entity) {
  GeoSection section;
  for (GridPoint const& point : entity.Points()) section.Points.push_back({point});
  return {section};
}

void FlatnessSectionMeasurement::CalculateResultFromEntity(std::vector<GeoSection> const& sections) {
  for (auto const& [point, reading, isEarlier] : sections.front().Points)
    point->Height = reading - sections.front().Offset;
}

std::vector<GeoSection> TwistSectionMeasurement::CreateFromEntity(CartesianEntity const& entity) {
  int const last = entity.Columns() - 1;
  GeoSection const first{FirstDiagonal, {{entity.At(0, 0)}, {nullptr}, {entity.At(last, 1)}}};
  GeoSection const second{SecondDiagonal, {{entity.At(0, 1)}, {nullptr}, {entity.At(last, 0)}}};
  if (last == 1) return {first, second};

  auto const rail = [&](Tag tag, int row) {
    GeoSection section{tag};
    for (int column = 0; column <= last; ++column) section.Points.push_back({entity.At(column, row)});
    return section;
  };
  return {rail(FirstRail, 0), first, second, rail(SecondRail, 1)};
}

TwistCalc TwistSectionMeasurement::TwistCalc(std::vector<GeoSection> const& sections) {
  auto const axis = [&](Tag tag) {
    auto const& points = PointsOf(sections, tag);
    return TwistAxis{points[0].MeasuredVValue, points[1].MeasuredVValue, points[2].MeasuredVValue};
  };
  return {axis(FirstDiagonal), axis(SecondDiagonal)};
}

void TwistSectionMeasurement::CalculateResultFromEntity(std::vector<GeoSection> const& sections,
                                                        CartesianEntity& entity) {
  int const last = entity.Columns() - 1;
  bool const isComplete = std::ranges::all_of(sections, [](auto const& one) { return one.FirstUnmeasured() < 0; });
  bool const hasRails = last > 1;
  double const length = entity.At(last, 0)->X();
  bool const hasResult = isComplete && !(hasRails && std::isnan(length));
  for (GridPoint const& point : entity.Points()) point->Height = hasResult ? 0 : NAN;
  if (!hasResult) return;

  entity.At(last, 1)->Height = TwistCalc(sections).LastPointResult();

  for (int column = 1; column < last; ++column) {
    for (Tag const rail : {FirstRail, SecondRail}) {
      auto const& points = PointsOf(sections, rail);
      auto const& [point, reading, isEarlier] = points[column];
      double const along = point->X() / length;
      point->Height = reading - std::lerp(points[0].MeasuredVValue, points[last].MeasuredVValue, along) +
                      std::lerp(points[0].Point->Height, points[last].Point->Height, along);
    }
  }
  entity.Plane.SetBestReference(entity.PlanePoints(), BestReferenceMode::Negative);
}

}  // namespace Kavrel::Orvo::GeoBase
