#include <benchmark/benchmark.h>

#include <random>

#include "calculations/tests/PlainBestReference.h"

namespace Kavrel::Orvo {
namespace {

// A square table, measured every 100 mm: tilted, slightly hollow, and rough.
std::vector<SurfacePoint> Table(int side) {
  std::mt19937 random(1);
  std::normal_distribution<double> roughness(0, 0.005);
  std::vector<SurfacePoint> points;
  for (int i = 0; i < side * side; ++i) {
    double const x = i % side * 100, y = i / side * 100;
    points.push_back({x, y, 1e-4 * x + 2e-8 * (x * x + y * y) + roughness(random)});
  }
  return points;
}

// The best three reference points, by the plain search and by ours. The plain one takes n⁴ steps: it stops at 100
// points.
template <auto Search>
void BestFlatnessTriple(benchmark::State& state) {
  auto const points = Table(static_cast<int>(state.range(0)));
  for (auto _ : state) benchmark::DoNotOptimize(Search(points, static_cast<BestReferenceMode>(state.range(1))));
  state.SetLabel(std::to_string(points.size()) + " points");
}
void ArgumentsUpTo(benchmark::internal::Benchmark* benchmark, int side) {
  benchmark->Unit(benchmark::kMillisecond)->ArgNames({"side", "mode"});
  for (auto const mode : {BestReferenceMode::Global, BestReferenceMode::Negative}) {
    for (int const size : {10, 20}) {
      if (size <= side) benchmark->Args({size, static_cast<int>(mode)});
    }
  }
}
BENCHMARK(BestFlatnessTriple<PlainBestReference>)->Apply([](auto* benchmark) { ArgumentsUpTo(benchmark, 10); });
BENCHMARK(BestFlatnessTriple<FindBestReference>)->Apply([](auto* benchmark) { ArgumentsUpTo(benchmark, 20); });

}  // namespace
}  // namespace Kavrel::Orvo

BENCHMARK_MAIN();
