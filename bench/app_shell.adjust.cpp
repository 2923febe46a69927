// How long a move of the machine takes to reach the adjust page, with both 3D views on screen. Goal: under 0.2 s. Run
// it with tools/with-screen.

#include "BenchApplication.h"
#include "devices/demo/ModelMachine.h"
#include "devices/services/detectors/PsdDetectorModel.h"
#include "programs/shaft/ShaftProgram.h"
#include "programs/shaft/result/AdjustPageViewModel.h"

using namespace Kavrel::Orvo;
using namespace Kavrel::Orvo::Shaft;

namespace {

// Enters the distances of the model machine, so that the program calculates with the geometry that
// the simulated readings come from. It leaves the machine shown at -90 degrees, the angle at which
// main shows each later move, so that from then on only the moved feet change the reading.
void Measure(MainApplication& application, ShaftProgram& program, ModelMachine const& machine) {
  program.DataModel.Coupling(0).SetSC(machine.SC);
  program.DataModel.Coupling(0).SetSM(machine.SM);
  program.DataModel.SetDistanceValue(1, 0, machine.MF1);
  program.DataModel.SetDistanceValue(1, 1, machine.F1F2);
  program.SendEvent(ShaftFSMEvent::Measure);
  RunUntil([&] { return application.DeviceManager.Slots()[0]->Select(66666); });
  RunUntil([&] { return application.DeviceManager.Slots()[1]->Select(55555); });
  RunUntil([&] { return program.MeasurementModel.BothConnected(); });
  auto& handler = program.MeasurementModel.InstanceHandler;
  handler.SetMethod(MeasurementMethod::NineTwelveThree);
  for (double const angle : {90, 0, -90}) {
    machine.ShowOn(*application.TestSimulation, angle);
    RunFor(3);
    handler.TakeValue();
    RunUntil([&] { return !handler.Acquiring(); });
  }
}

}  // namespace

int main(int argc, char** argv) {
  BenchApplication bench(argc, argv, true);
  MainApplication& application = bench.Application;
  auto const& window = bench.Window();
  auto& program = bench.Open<ShaftProgram>(ProgramType::Shaft);
  ModelMachine machine;
  Measure(application, program, machine);

  program.SendEvent(ShaftFSMEvent::Adjust);
  auto& page = dynamic_cast<AdjustPageViewModel&>(*program.CurrentVM());
  page.ShowMachineCommand()->Execute();
  page.SetAdjustmentModeThreeOClock()->Execute();
  RunUntil([&] { return page.HLive(); });

  // The map sorts by name, so the digits keep the three stages in order in the printout.
  std::map<std::string, std::vector<double>> times;
  for (int i = 0; i < 20; ++i) {
    // The wait grows by 13 ms a round, from 2 s to 2.247 s, so that the moves do not all meet a
    // periodic reading or frame at the same moment of its cycle.
    RunFor(2 + i * 0.013);
    auto const raw = [&] { return program.MeasurementModel.M()->DataUnfiltered.Psd0Y(); };
    auto const shown = [&] { return page.ResultBar()->Items.At(1)->Left()->Result().toDouble(); };
    // The sign alternates, so the moves do not pile up in one direction. It also serves the test
    // on the shown value below: a change of -0.1 after a step of -2 gives 0.2, which is above 0.
    double const rawBefore = raw(), before = shown(), step = i % 2 == 0 ? 2 : -2;
    machine.MoveFeet(machine.H, step, step);
    machine.ShowOn(*application.TestSimulation, -90);
    QElapsedTimer time;
    time.start();
    RunUntil([&] { return std::abs(raw() - rawBefore) > 1; });
    double const arrived = time.elapsed() / 1000.0;
    // The first part of the move; the filter decides how quickly the rest follows.
    RunUntil([&] { return (shown() - before) * step > 0; });
    double const filtered = time.elapsed() / 1000.0;
    // The listener is connected only now, so a frame that was swapped before the value changed
    // does not count.
    RunUntilDrawn(window);
    double const drawn = time.elapsed() / 1000.0;
    times["1 move to reading"].push_back(arrived);
    times["2 reading through filter"].push_back(filtered - arrived);
    times["3 page to screen"].push_back(drawn - filtered);
    times["reading to screen"].push_back(drawn - arrived);
    times["move to screen"].push_back(drawn);
  }
  for (auto& [name, list] : times) {
    std::ranges::sort(list);
    std::printf("%-26s median %.3f s, longest %.3f s\n", name.c_str(), list[list.size() / 2], list.back());
  }

  QElapsedTimer time;
  time.start();
  for (int i = 0; i < 1000; ++i) program.MeasurementModel.LiveHandler.ResultUpdated();
  // Nanoseconds for 1000 updates, divided by 1000 updates and by 1e6 for milliseconds: 5e7 ns in
  // all is 0.05 ms each.
  std::printf("one update of the page     %.3f ms\n", time.nsecsElapsed() / 1e9);
}
