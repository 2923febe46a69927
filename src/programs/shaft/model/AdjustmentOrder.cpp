#include "programs/shaft/model/AdjustmentOrder.h"

#include <algorithm>
#include <map>

#include "programs/shaft/model/ShaftMeasurementInstance.h"

namespace Kavrel::Orvo::Shaft {
namespace {

struct PendingAdjustment {
  AlignmentStep Step;
  qint64 Time;  // ms; 0 when it was not stored
};

bool WasMadeBefore(PendingAdjustment const& adjustment, ShaftMeasurementInstance const& measurement) {
  if (adjustment.Step.Measurement->Index() == measurement.Index()) return true;
  auto const& entry = measurement.BackEnd().ManualEntry;
  auto const time = measurement.HasManualEntry() ? entry->TimeStamp : measurement.MeasurementTime();
  if (time) return adjustment.Time <= time->toMSecsSinceEpoch();
  // In early files a manual entry has no time, but it is marked when it follows an adjustment.
  return measurement.AdjustmentState() != MeasurementAdjustmentState::AsFound;
}

// Successive adjustments of one measurement become one step.
void AppendAdjustment(std::vector<AlignmentStep>& steps, AlignmentStep const& step) {
  auto& last = steps.back();
  if (last.Measurement == step.Measurement && !last.Adjustments.empty()) {
    last.Adjustments = {last.Adjustments.data(), last.Adjustments.size() + 1};
  } else {
    steps.push_back(step);
  }
}

}  // namespace

bool AlignmentStep::HasMoved(int coupling) const {
  using enum MeasurementAdjustment;
  int const index = Measurement->Index();
  auto const went = [this](MeasurementAdjustment side) {
    return std::ranges::count(Adjustments, side, &DetectorValuePair::Adjustment) > 0;
  };
  return !Adjustments.empty() && (coupling == index || (coupling == index + 1 && went(AdjustmentToTheRight)) ||
                                  (coupling == index - 1 && went(AdjustmentToTheLeft)));
}

std::vector<AlignmentStep> InOrderOfWork(std::span<std::shared_ptr<ShaftMeasurementInstance> const> measurements) {
  std::vector<AlignmentStep> steps;
  std::vector<PendingAdjustment> pending;  // oldest first
  std::map<int, int> numbers;
  for (auto const& measurement : measurements) {
    auto const due = std::find_if(pending.rbegin(), pending.rend(), [&](auto const& adjustment) {
                       return WasMadeBefore(adjustment, *measurement);
                     }).base();
    for (auto const& adjustment : std::span(pending.begin(), due)) AppendAdjustment(steps, adjustment.Step);
    pending.erase(pending.begin(), due);

    int const number = ++numbers[measurement->Index()];
    steps.push_back({measurement, number, {}});
    qint64 time = 0;
    for (DetectorValuePair const& pair : measurement->AdjustmentCollection()) {
      // The adjustments of one measurement keep their order even if the clock was set back.
      if (pair.TimeStamp) time = std::max(time, pair.TimeStamp->toMSecsSinceEpoch());
      pending.insert(std::ranges::upper_bound(pending, time, {}, &PendingAdjustment::Time),
                     {{measurement, number, {&pair, 1}}, time});
    }
  }
  for (auto const& adjustment : pending) AppendAdjustment(steps, adjustment.Step);
  return steps;
}

}  // namespace Kavrel::Orvo::Shaft
