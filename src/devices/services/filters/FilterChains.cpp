/*
 * Builds the filter stages for one channel and level from a table of settings. Chains grow from
 * the inside out, so a sample meets the stages in the reverse of the order in which
 * MakeFilterChain wraps them: the guard against missing values first, the exponential smoothing or
 * the long average last. Each stage owns the next inner one, and the caller gets the outermost.
 * View chains have a jump detector on either side of the median; in measurement chains only
 * missing values cause a restart.
 */
#include "devices/services/filters/FilterChains.h"

#include <algorithm>

#include "devices/services/filters/GuardFilters.h"
#include "devices/services/filters/SmoothingFilters.h"
#include "devices/services/filters/ThresholdFilters.h"

namespace Kavrel::Orvo {
namespace {

// The feedback stage sees no sample before its bounce length.
struct MeasurementLevel {
  int FillUp, Median;
  double Feedback;
  int BouncePSD, BounceInclinometer;
} const MeasurementLevels[] = {{5, 5, 0, 0, 0},
                               {15, 5, -0.75, 0, 0},
                               {29, 5, -0.8, 5, 0},
                               {48, 5, -0.87, 5, 0},
                               {82, 5, -0.9, 5, 5},
                               {145, 15, -0.95, 15, 15},
                               {242, 15, -0.97, 15, 15},
                               {363, 15, -0.986, 121, 121},
                               {508, 15, -0.993, 121, 121},
                               {701, 15, -0.9965, 121, 121},
                               {967, 93, -0.99905, 121, 121}};

// The dynamic delay depends on the channel. A StaticDelay of 0, as in the first row, turns the
// static detector off.
struct ViewLevel {
  int FillUp, StaticDelay, DynamicDelayPSD, DynamicDelayInclinometer, Median;
  double Feedback;
  int Bounce;
} const ViewLevels[] = {{5, 0, 0, 0, 5, 0, 0},
                        {15, 48, 11, 15, 5, -0.75, 0},
                        {15, 48, 11, 15, 5, -0.75, 0},
                        {29, 48, 11, 15, 5, -0.8, 0},
                        {48, 48, 11, 15, 5, -0.87, 0},
                        {82, 48, 11, 15, 15, -0.9, 15},
                        {145, 48, 11, 15, 15, -0.95, 15},
                        {242, 48, 11, 15, 15, -0.97, 15},
                        {363, 48, 11, 15, 25, -0.986, 121},
                        {508, 48, 11, 15, 25, -0.993, 121},
                        {701, 48, 11, 53, 93, -0.9965, 121}};

// The long-term level has no row, so valid indices are 0 to 10.
static_assert(std::size(MeasurementLevels) == LongTermFilterLevel && std::size(ViewLevels) == LongTermFilterLevel);

// ThresholdFilterStatic throws unless its length is at least twice its delay, here 2 * 48 = 96.
int const StaticLength = 97;

// Builds a chain from the innermost stage outwards.
struct Chain {
  std::unique_ptr<ParentAwareFilter> Outermost;

  template <class Stage, class... Args>
  Stage& Wrap(Args... args) {
    // The move hands the chain built so far to the new stage as its parent; for the innermost
    // stage it is null.
    auto stage = std::make_unique<Stage>(args..., std::move(Outermost));
    Stage& wrapped = *stage;
    Outermost = std::move(stage);
    return wrapped;
  }
  // The counter must lie outside the feedback stage to hold samples back: with a bounce of 5, four
  // values return unsmoothed and the fifth starts the smoothing.
  void WrapSmoothing(double feedback, int bounce) {
    Wrap<FeedbackFilter>(feedback);
    Wrap<FillupFilter>(bounce).BounceUntilFilled = true;
  }
};

}  // namespace

// Other levels take the nearest row: -1 gives 5, the long-term level 701.
int SettlingReadings(int level) { return ViewLevels[std::clamp(level, 0, LongTermFilterLevel - 1)].FillUp; }

std::unique_ptr<ParentAwareFilter> MakeFilterChain(FilteredChannel channel, bool isMeasFilter, int level) {
  if (level < 0 || level > LongTermFilterLevel) throw std::out_of_range("There is no such filter level.");
  bool const isInclinometer = channel == FilteredChannel::Inclinometer;
  bool const isLongTerm = level == LongTermFilterLevel;
  double const minimumThreshold = isInclinometer ? 0.05 : 0.01;

  Chain chain;
  int fillUp = 0;
  if (isLongTerm) {
    chain.Wrap<AverageFilter>(48300);
    if (!isMeasFilter) chain.Wrap<ThresholdFilterStatic>(48, StaticLength, 2 * minimumThreshold);
    chain.Wrap<MedianFilter>(23);
    if (!isMeasFilter) chain.Wrap<ThresholdFilterDynamic>(15, 115, 96);
  } else if (isMeasFilter) {
    auto const& row = MeasurementLevels[level];
    chain.WrapSmoothing(row.Feedback, isInclinometer ? row.BounceInclinometer : row.BouncePSD);
    chain.Wrap<MedianFilter>(row.Median);
    fillUp = row.FillUp;
  } else {
    auto const& row = ViewLevels[level];
    chain.WrapSmoothing(row.Feedback, row.Bounce);
    chain.Wrap<ThresholdFilterStatic>(row.StaticDelay, row.StaticDelay > 0 ? StaticLength : 0, minimumThreshold);
    chain.Wrap<MedianFilter>(row.Median);
    if (isInclinometer)
      chain.Wrap<ThresholdFilterDynamic>(row.DynamicDelayInclinometer, 48, 58);
    else
      chain.Wrap<ThresholdFilterDynamic>(row.DynamicDelayPSD, 10, 58);
    fillUp = row.FillUp;
  }
  // Has to enclose the median, the detectors and the smoothing, which would otherwise average 179
  // and -179 degrees to 0.
  if (isInclinometer) chain.Wrap<ModulusFilter>(360, 180);
  if (!isLongTerm) chain.Wrap<FillupFilter>(fillUp);
  // Outermost, so that no missing value is counted or enters a window. With jump detection on, the
  // 20th missing value in a row restarts the chain; with it off, the first does so when measuring
  // and the 96th when viewing.
  chain.Wrap<MillionFilter>(19).ThresholdInactiveFactor = isMeasFilter ? 0 : 5;
  return std::move(chain.Outermost);
}

}  // namespace Kavrel::Orvo
