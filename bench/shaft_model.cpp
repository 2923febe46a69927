#include <benchmark/benchmark.h>

#include <QGuiApplication>

#include "programs/shaft/model/quality/ShaftQualityModel.h"
#include "programs/shaft/model/tests/MeasuringFixture.h"

namespace Kavrel::Orvo::Shaft {
namespace {

// A sweep that is being recorded and has so many pairs.
class RunningSweep : public MeasuringFixture {
 public:
  explicit RunningSweep(std::int64_t pairs) {
    Rig.Connect();
    Handler.SetMethod(MeasurementMethod::Sweep);
    Handler.TakeValue();
    while (Handler.ValuesCount() < pairs) Step();
  }
  // One reading of each detector, and what the turning arrow asks for.
  void Step() {
    Rig.Turn(Rig.AngleS - 0.2);
    benchmark::DoNotOptimize(Data.CurrentMeasurement()->Quality().SweepQualityProvider().RotationDirection());
  }
  void Evaluate() {
    auto& measurement = *Data.CurrentMeasurement();
    measurement.ValuesCollection().FireCollectionChanged();
    benchmark::DoNotOptimize(ShaftCalcContext(Data, CalculationObjectType::AsLeft, false).Couplings()[0].CalcResult());
    benchmark::DoNotOptimize(measurement.Quality().TotalQuality());
  }
  void TestBody() override {}
};

// Goal: at 2,000 pairs at most twice the time at 100.
void SweepUpdate(benchmark::State& state) {
  RunningSweep sweep(state.range());
  for (auto _ : state) sweep.Step();
}
BENCHMARK(SweepUpdate)
    ->Arg(100)
    ->Arg(2000)
    ->Iterations(50)
    ->Repetitions(9)
    ->ReportAggregatesOnly()
    ->Unit(benchmark::kMicrosecond);

// Goal: 16 ms.
void SweepResultAndQuality(benchmark::State& state) {
  RunningSweep sweep(state.range());
  for (auto _ : state) sweep.Evaluate();
}
BENCHMARK(SweepResultAndQuality)->Arg(2000)->Iterations(50)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Kavrel::Orvo::Shaft

int main(int argc, char** argv) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QGuiApplication const application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
