// The surface is rebuilt on the main thread whenever the reference changes. Goal: within one frame, 16 ms, for the
// largest grid that the page offers; the same for finding the reference.

#include <benchmark/benchmark.h>

#include "programs/geometry/scene/ResultSurface.h"

using namespace Kavrel::Orvo;
using namespace Kavrel::Orvo::GeoBase;

static void Fill(CartesianEntity& grid, int columns) {
  grid.CreatePoints(2, columns, NamingConvention::ABNumbers);
  for (GridPoint const& point : grid.Points()) {
    point->XDistance = 400 * point->XIndex;
    point->YDistance = 900 * point->YIndex;
    point->Height = 0.2 * std::sin(point->XIndex + 2 * point->YIndex);
  }
}

static void TableSurface(benchmark::State& state) {
  CartesianEntity grid;
  Fill(grid, state.range());
  for (auto _ : state) benchmark::DoNotOptimize(GenerateMesh(grid, FoundationType::FlatTable));
}
BENCHMARK(TableSurface)->Arg(8)->Arg(50)->Unit(benchmark::kMillisecond);

static void BestFitAndBestPoints(benchmark::State& state) {
  CartesianEntity grid;
  Fill(grid, state.range());
  for (auto _ : state) {
    grid.Plane.SetBestFit(grid.PlanePoints(), BestFitMode::ZeroCentered);
    grid.Plane.SetBestReference(grid.PlanePoints(), BestReferenceMode::Global);
  }
}
BENCHMARK(BestFitAndBestPoints)->Arg(8)->Arg(50)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
