// How long taking a value and changing the reference mode hold the main thread, in the real window, with 200 points.
// Goal: under 16 ms each. Run it with tools/with-screen.

#include "BenchApplication.h"
#include "programs/straightness/StraightnessProgram.h"

using namespace Kavrel::Orvo;

namespace {

// An odd number of runs makes the middle entry, the eleventh of 21, the true median. The pause
// before each run lets the event loop handle what the last action left behind, outside the
// measured time.
void Measure(char const* name, std::function<void(int)> const& action) {
  std::vector<double> times;
  for (int i = 0; i < 21; ++i) {
    RunFor(0.1);
    double const start = ThreadSeconds();
    action(i);
    times.push_back((ThreadSeconds() - start) * 1000);
  }
  std::ranges::sort(times);
  std::printf("  %-32s median %6.1f ms, longest %6.1f ms\n", name, times[times.size() / 2], times.back());
}

}  // namespace

int main(int argc, char** argv) {
  BenchApplication bench(argc, argv);
  MainApplication& application = bench.Application;

  for (auto const& [type, readings] : {std::pair(ProgramType::Straightness, 1), {ProgramType::BoreCenter, 8}}) {
    // Both types must run in the same program class, as the cast to a reference in Open throws for
    // another one.
    auto& program = bench.Open<Straightness::StraightnessProgram>(type);
    auto& data = program.DataModel;
    data.CreateMultiplePoints(200);
    for (int i = 0; i < 200 * readings; ++i) {
      // Consecutive readings go to the same point. With 8 readings, i = 17 belongs to point 2 and
      // has the angle 45 * 1 - 170 = -125 degrees.
      data.MeasurePoint(data.CurrentData()[i / readings].Id, std::cos(i * 0.7) / 10, std::sin(i * 0.3) / 10,
                        45.0 * (i % 8) - 170);
    }
    data.SpreadPointsByPositions(0, 19900);
    program.MeasurementLogic.SetReference(RefMode::BestFitZero);
    std::printf("%s, 200 points with %d readings each\n", qPrintable(EnumName(type)), readings);

    program.Fsm.Fire(Straightness::StraightnessFSMEvent::Measure);
    RunUntil([&] { return application.DeviceManager.Slots()[1]->Select(22222); });
    auto const changeMode = [&](int i) {
      // Neighbouring calls ask for different modes, so within a series no call after the first
      // finds its mode already set.
      program.MeasurementLogic.SetReference(i % 2 ? RefMode::BestFitZero : RefMode::BestFitAverage);
    };
    Measure("storing a value", [&](int i) { data.MeasurePoint(data.CurrentData()[i].Id, 0.01, 0.02, 20); });
    Measure("reference mode, measuring page", changeMode);
    program.Fsm.Fire(Straightness::StraightnessFSMEvent::Result);
    Measure("reference mode, result page", changeMode);
    application.Sessions.EndSession();
  }
}
