#include <benchmark/benchmark.h>

#include <Eigen/Dense>
#include <random>

#include "calculations/tests/PlainBestReference.h"
#include "calculations/tests/ShaftReadings.h"
#include "calculations/train/TrainCalc.h"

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

OffsetAnglePosition const BeamPosition{{0.2, 0.5, 1.5, 0.3}, {1.2, -0.5, -0.7, 0.4}};

std::vector<OffsetAngleDataPair> Sweep(int count) {
  std::mt19937 random(1);
  std::normal_distribution<double> noise(0, 0.002);
  std::vector<OffsetAngleDataPair> pairs;
  for (int i = 0; i < count; ++i) {
    pairs.push_back(ReadingAt(360.0 * i / count, BeamPosition));
    pairs.back().Stationary.Y += noise(random);
    pairs.back().Movable.Y += noise(random);
  }
  return pairs;
}

// A sweep of both shafts, fitted on all four axes: by our normal equations, and by Eigen's QR.
void SolveSweep(benchmark::State& state) {
  auto const pairs = Sweep(static_cast<int>(state.range(0)));
  OffsetAngle solver({1000, 400});
  solver.PsdFixtureOffset = 17;
  for (auto _ : state) {
    solver.SetMeasurementPoints(pairs);
    benchmark::DoNotOptimize(solver.VerticalOffset());
  }
}
BENCHMARK(SolveSweep)->Arg(1000)->Unit(benchmark::kMicrosecond);

void SolveSweepByEigenQR(benchmark::State& state) {
  auto const pairs = Sweep(static_cast<int>(state.range(0)));
  Eigen::MatrixX3d z(pairs.size(), 3);
  Eigen::VectorXd readings(pairs.size());
  for (auto _ : state) {
    for (auto const detector : {&OffsetAngleDataPair::Stationary, &OffsetAngleDataPair::Movable}) {
      for (bool const isX : {false, true}) {
        for (std::size_t i = 0; i < pairs.size(); ++i) {
          OffsetAngleDataPoint const& point = pairs[i].*detector;
          double const a = point.Radians();
          z.row(i) << (isX ? std::cos(a) : -std::sin(a)), (isX ? std::sin(a) : std::cos(a)), 1;
          readings(i) = isX ? point.X : point.Y;
        }
        Eigen::Vector3d const solution = z.householderQr().solve(readings);
        benchmark::DoNotOptimize(solution.data());
      }
    }
  }
}
BENCHMARK(SolveSweepByEigenQR)->Arg(1000)->Unit(benchmark::kMicrosecond);

// Ten machines of two feet each, all couplings measured, two feet locked.
struct TenMachines {
  TenMachines() {
    Train.AddDummyFirstCoupling();
    for (int i = 0; i < 10; ++i) {
      TrainMachine& machine = Train.AddMachineLast();
      machine.AddFoot().SetDistance(1000 * i);
      machine.AddFoot().SetDistance(1000 * i + 400);
      if (i > 0) Measure(*Train.Couplings()[i - 1], 1000 * i - 500);
    }
    Train.Feet().front()->SetIsReferencePoint(true);
    Train.Feet().back()->SetIsReferencePoint(true);
  }
  static void Measure(TrainCoupling& coupling, double centre) {
    coupling.SetGlobalDistances(centre - 100, centre, centre + 100);
    coupling.MeasuredOffsetAngle.PsdFixtureOffset = 17;
    coupling.Adjustment = MeasurementAdjustment::NoAdjustment;
    coupling.MeasuredOffsetAngle.SetMeasurementPoints(ReadingsAt({0, 90, 180}, BeamPosition));
  }
  // What result tables and drawings read in each frame.
  double ReadAll() const {
    double sum = 0;
    for (Direction const d : Directions) {
      for (TrainFoot const* foot : Train.Feet()) sum += foot->ValueReferenced(d);
      for (auto const& coupling : Train.Couplings()) {
        sum += coupling->StationaryShaftEnd.ValueReferenced(d) + coupling->MovableShaftEnd.ValueReferenced(d);
      }
    }
    return sum;
  }

  TrainCalc Train;
};

// One live reading at the middle coupling and all values of the train after it, as 60 times a second; and the same with
// the train built again, which is what happens after every other change.
void LiveTrain(benchmark::State& state) {
  TenMachines machines;
  TrainCoupling& coupling = *machines.Train.Couplings()[4];
  coupling.Adjustment = MeasurementAdjustment::AdjustmentToTheRight;
  coupling.MeasuredOffsetAngle.CurrentLiveMethod = OffsetAngleLiveMethod::VandHLive;
  OffsetAngleDataPair const reading = ReadingAt(30, BeamPosition);
  for (auto _ : state) {
    coupling.MeasuredOffsetAngle.SetLiveValue(reading);
    benchmark::DoNotOptimize(machines.ReadAll());
  }
}
BENCHMARK(LiveTrain)->Unit(benchmark::kMicrosecond);

void TrainBuiltAnew(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(TenMachines().ReadAll());
}
BENCHMARK(TrainBuiltAnew)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Kavrel::Orvo

BENCHMARK_MAIN();
