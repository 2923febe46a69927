// Opens the result page of short and long recordings in the real window. Goal: with 100,000 rows in under 1 s, and in
// at most three times the time of 1,000 rows plus reading the file. Run it with tools/with-screen.

#include "BenchApplication.h"
#include "programs/values/ValuesProgram.h"

using namespace Kavrel::Orvo;
using namespace Kavrel::Orvo::Values;

namespace {

// Until the window has been drawn with the action's outcome.
double Milliseconds(QQuickWindow& window, std::function<void()> const& action) {
  RunFor(1);
  QElapsedTimer time;
  time.start();
  action();
  QCoreApplication::processEvents();
  window.grabWindow();
  return static_cast<double>(time.nsecsElapsed()) / 1e6;
}

}  // namespace

int main(int argc, char** argv) {
  BenchApplication bench(argc, argv);
  MainApplication& application = bench.Application;
  auto& window = bench.Window();

  auto& program = bench.Open<ValuesProgram>(ProgramType::Values);
  RunUntil([&] { return application.DeviceManager.Slots()[0]->Select(11111); });
  RunUntil([&] { return application.DeviceManager.Slots()[1]->Select(999992); });
  RunUntil([&] { return program.Logic.CanManualTakeValue(); });
  program.Logic.ManualTakeValue();
  ValuesMeasurementInstance row = program.DataModel.SavedValues().front();
  Milliseconds(window, [&] { program.Fsm.Fire(ValuesFSMEvent::Result); });  // compiles the views

  std::printf("   rows   read file   open page   show graphs\n");
  for (int const count : {1'000, 100'000}) {
    program.Fsm.Fire(ValuesFSMEvent::Measure);
    for (auto i = std::ssize(program.DataModel.SavedValues()); i < count; ++i) {
      double const value = std::sin(static_cast<double>(i) / 3000) + 0.1 * std::sin(static_cast<double>(i * i));
      row.Points[0].Values = PsdDevicePoint{100, value, -value, 90, 0, 0, true};
      row.Points[1].Values = LaserDevicePoint{100, value / 1000, value / 2000, -value / 1000};
      program.DataModel.AddMeasurementInstance(row);
    }
    double const reading = Milliseconds(window, [&] {
      ValuesDataModel(application.Sessions, application.DeviceManager,
                      application.Sessions.CurrentSession()->GetPart<ValuesPart>());
    });
    double const opening = Milliseconds(window, [&] { program.Fsm.Fire(ValuesFSMEvent::Result); });
    auto& page = dynamic_cast<ResultPageVM&>(*program.CurrentVM());
    double const graphs = Milliseconds(window, [&] { page.GraphModeCommand()->Execute(); });
    page.TableModeCommand()->Execute();
    std::printf("%7d %8.0f ms %8.0f ms %10.0f ms\n", count, reading, opening, graphs);
  }
}
