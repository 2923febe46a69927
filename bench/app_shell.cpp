// Drives the whole application in its window for a minute with four live devices, and prints what it takes. Goals: the
// main menu within 2 s, less than 300 MB, no frame lost, and values that are never older than 0.2 s. Run it with
// tools/with-screen.

#include "BenchApplication.h"
#include "devices/services/functions/Psd.h"
#include "programs/values/ValuesProgram.h"

using namespace Kavrel::Orvo;

namespace {

// Seconds from a jump of the simulated laser spot until the window shows the first reading of it. The filters follow at
// their own pace.
double AgeOfValues(MainApplication& application, QQuickWindow const& window) {
  auto const position = [&] {
    return application.DeviceManager.Slots().front()->Selected()->Function<Psd>()->X.Value().Raw;
  };
  double const before = position();
  application.Simulation.XOffset = application.Simulation.XOffset + 3;
  QElapsedTimer time;
  time.start();
  RunUntil([&] { return std::abs(position() - before) > 1.5; });
  RunUntilDrawn(window);
  return time.elapsed() / 1000.0;
}

}  // namespace

int main(int argc, char** argv) {
  QElapsedTimer sinceStart;
  sinceStart.start();
  BenchApplication bench(argc, argv);
  MainApplication& application = bench.Application;
  auto const& window = bench.Window();
  RunUntilDrawn(window);
  std::printf("start to main menu   %6.2f s\n", sinceStart.elapsed() / 1000.0);

  auto& program = bench.Open<Values::ValuesProgram>(ProgramType::Values);
  for (int i = program.DataModel.NumberOfSlots(); i < 4; ++i) program.Logic.IncreaseSlotCount();
  std::array const units{11111, 22222, 999999, 999992};
  for (std::size_t i = 0; i < units.size(); ++i) {
    RunUntil([&] { return application.DeviceManager.Slots()[i]->Select(units[i]); });
  }
  RunUntil([&] { return program.Logic.CanManualTakeValue(); });
  program.Fsm.Fire(Values::ValuesFSMEvent::Measure);
  RunFor(2);

  int lost = 0, count = 0;
  double last = bench.Seconds(), longest = 0;
  auto const ticks = application.Frames.Frame.Subscribe([&] {
    double const now = bench.Seconds(), gap = now - std::exchange(last, now);
    longest = std::max(longest, gap);
    lost += gap > 1.0 / 30;
    ++count;
  });
  RunFor(10);
  std::printf("age after 10 s       %6.2f s\n", AgeOfValues(application, window));
  RunFor(50);
  std::printf("age after a minute   %6.2f s\n", AgeOfValues(application, window));
  std::printf("frames lost          %6d of %d, the longest took %.0f ms\n", lost, count, longest * 1000);
  std::printf("memory               %6d MB\n", LayoutRootViewModel::PSS());
}
