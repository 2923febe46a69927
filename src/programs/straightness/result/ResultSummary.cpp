#include "programs/straightness/result/ResultSummary.h"

#include "calculations/numerics/Statistics.h"
#include "foundation/texts/Lexicon.h"
#include "foundation/types/ColorConstants.h"

namespace Kavrel::Orvo::Straightness {

std::vector<StatItem> CalculateStatistics(StraightnessResult const& result, StraightnessAppMode mode) {
  std::vector<double> v, h;
  for (StraightnessResultPoint const& point : result.Points) {
    v.push_back(point.V);
    h.push_back(point.H);
  }
  std::vector<StatItem> items;
  auto const add = [&](char const* title, double (*figure)(std::span<double const>)) {
    items.push_back({title, figure(v), figure(h)});
  };
  // These two skip NaN themselves.
  add("Statistics_MinValue", Statistics::Minimum);
  add("Statistics_MaxValue", Statistics::Maximum);
  for (auto* const values : {&v, &h}) std::erase_if(*values, [](double value) { return std::isnan(value); });
  bool const showsAll = mode == StraightnessAppMode::Straightness;
  if (showsAll) add("Statistics_Mean", Statistics::Average);
  if (showsAll) add("Statistics_Standard_Deviation", Statistics::StandardDeviation);
  add("Result_PeakToPeak", Statistics::PeakToPeak);
  if (showsAll) add("Statistics_RMS", Statistics::RMSEmptyNaN);
  return items;
}

void DrawProfile(GraphWidgetVM& graph, StraightnessContext const& context, bool isVertical,
                 std::optional<int> selected) {
  UnitAndResolutionHandler const& units = context.Services.Units;
  auto const position = [&](double distance) {
    return units.ConvertSystemToUserDefaultUnitAndResolution(distance, Quantity::Length, Classification::Medium);
  };
  // Not rounded: it can be finer than the resolution.
  auto const limit = [&](double deviation) {
    return units.ConvertSystemToUserDefaultUnit(deviation, Quantity::Length, Classification::Small);
  };
  auto const series = std::make_shared<DataSeriesVM>(Quantity::Length, Classification::Small, units);
  series->SetKey(context.Services.Lexicon[isVertical ? "Vertical_Short" : "Horizontal_Short"]);
  series->SetUse(true);
  series->SetAxisGroup(1);
  series->SetSelectedIndex(selected);
  if (context.Logic.HasData()) {
    for (StraightnessResultPoint const& point : context.Logic.CurrentData().Points) {
      if (!std::isnan(point.Distance)) series->Append(isVertical ? point.V : point.H, position(point.Distance));
    }
    StraightnessToleranceSO const& tolerance = context.Tolerances.GetSessionTolerance();
    auto const& limits = isVertical ? tolerance.Vertical() : tolerance.Horizontal();
    if (limits && std::isfinite(limits->Max - limits->Min)) {
      series->HorizontalMarkings.push_back(
          {ColorConstants::OkBackground, ColorConstants::GrayBackground, limit(limits->Max), limit(limits->Min)});
    }
  }
  graph.Color = isVertical ? ColorConstants::ActiveBright : ColorConstants::SelectionBlue;
  graph.ShowGridlines = true;
  graph.UseDecimation = false;
  graph.HighlightSelected = selected.has_value();
  graph.AxisLabelDistance = 90;  // the same for both graphs, so that their distances line up
  graph.SetSeries({series});
}

}  // namespace Kavrel::Orvo::Straightness
