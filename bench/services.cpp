#include <benchmark/benchmark.h>

#include <random>

#include "calculations/numerics/Statistics.h"
#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/detectors/PsdDetectorModel.h"
#include "devices/services/filters/SmoothingFilters.h"
#include "devices/services/tests/SentMessages.h"

namespace Kavrel::Orvo {
namespace {

std::vector<double> Noise(int count) {
  std::mt19937 random(1);
  std::normal_distribution<double> noise(1, 0.01);
  std::vector<double> values(count);
  for (double& value : values) value = noise(random);
  return values;
}

// One sample of a detector, both axes and its angle, through the filters for measuring and for viewing. Ten devices at
// 60 samples a second may take 2 % of one core: 33 µs for a sample.
void DetectorSample(benchmark::State& state) {
  auto const level = static_cast<int>(state.range(0));
  PsdDeviceData measure(FilterPurpose::Measurement, UnitType::S, level, LaserType::PointDualAxis);
  PsdDeviceData view(FilterPurpose::View, UnitType::S, level, LaserType::PointDualAxis);
  auto const noise = Noise(4096);
  std::size_t i = 0;
  auto const sample = [&] {
    double const value = noise[i++ % noise.size()];
    for (auto* group : {&measure, &view}) {
      group->SetProperty(Property::Psd0X, value);
      group->SetProperty(Property::Psd0Y, value);
      group->SetProperty(Property::IncXY, value);
    }
  };
  while (!measure.IsFilterFilled()) sample();
  for (auto _ : state) sample();
}
BENCHMARK(DetectorSample)->ArgName("level")->Arg(0)->Arg(5)->Arg(10)->Arg(11);

// The same sample on its whole way, from the device's reply to the functions that programs read.
void DetectorModelSample(benchmark::State& state) {
  Clock const clock;
  FrameLoop frames(clock);
  SentMessages proxy(frames);
  PsdDetectorModel unit(1, UnitType::S, LaserType::PointDualAxis, proxy);
  unit.ConfigureFunctions();
  unit.SetFilterLevel(static_cast<int>(state.range(0)));
  auto const noise = Noise(4096);
  std::size_t i = 0;
  for (auto _ : state) {
    double const value = noise[i++ % noise.size()];
    unit.UpdateProperties({{Property::Psd0X, value}, {Property::Psd0Y, value}, {Property::IncXY, value}});
  }
}
BENCHMARK(DetectorModelSample)->ArgName("level")->Arg(0)->Arg(10);

// One value of the long-term average, and the same by summing the window again.
void LongTermAverage(benchmark::State& state) {
  AverageFilter average(48300);
  auto const noise = Noise(48300);
  for (double const value : noise) average.GetFilteredValue(value, value);
  for (auto _ : state) benchmark::DoNotOptimize(average.GetFilteredValue(1, 1));
}
BENCHMARK(LongTermAverage);

void LongTermAverageSummedAnew(benchmark::State& state) {
  SlidingWindow window(48300);
  for (double const value : Noise(48300)) window.Append(value);
  for (auto _ : state) {
    window.Append(1);
    benchmark::DoNotOptimize(Statistics::Average(window.Values()));
  }
}
BENCHMARK(LongTermAverageSummedAnew);

}  // namespace
}  // namespace Kavrel::Orvo

BENCHMARK_MAIN();
