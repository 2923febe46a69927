#pragma once

#include "gui/plot/graphs/GraphWidgetVM.h"
#include "programs/straightness/StraightnessContext.h"

// What the result page and the report show of a result, beside its table.
namespace Kavrel::Orvo::Straightness {

struct StatItem {
  char const* Title;  // text key
  double V, H;
};
// Six figures for straightness; minimum, maximum and peak to peak for bores. Unmeasured points do not count.
std::vector<StatItem> CalculateStatistics(StraightnessResult const& result, StraightnessAppMode mode);

// Draws one direction along the line, with the band of the measurement's tolerance.
void DrawProfile(GraphWidgetVM& graph, StraightnessContext const& context, bool isVertical,
                 std::optional<int> selected = {});

}  // namespace Kavrel::Orvo::Straightness
