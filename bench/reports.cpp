// Opens the report page of the values program in the real window. Goals: the first page is on screen in under 0.5 s,
// and no frame takes longer than 1/30 s meanwhile. Run it with tools/with-screen.

#include "BenchApplication.h"
#include "programs/values/ValuesProgram.h"
#include "reports/page/GenericReportPageVM.h"

using namespace Kavrel::Orvo;
using namespace Kavrel::Orvo::Values;

int main(int argc, char** argv) {
  BenchApplication bench(argc, argv);
  MainApplication& application = bench.Application;
  auto& window = bench.Window();

  auto& program = bench.Open<ValuesProgram>(ProgramType::Values);
  // Select is tried again until it returns true, so the program waits here for the device to
  // become available.
  RunUntil([&] { return application.DeviceManager.Slots()[0]->Select(11111); });
  RunUntil([&] { return application.DeviceManager.Slots()[1]->Select(999992); });
  RunUntil([&] { return program.Logic.CanManualTakeValue(); });
  program.Logic.ManualTakeValue();
  // A copy of the one value really taken. It serves as the pattern for the rows added below, which
  // replace only the readings of its two points.
  ValuesMeasurementInstance row = program.DataModel.SavedValues().front();

  double lastFrame = 0, longestFrame = 0, lastWork = 0, longestWork = 0;
  auto const ticks = application.Frames.Frame.Subscribe([&] {
    double const now = bench.Seconds(), work = ThreadSeconds();
    // std::exchange stores the new time and hands back the old one, so each tick compares itself
    // with the tick before.
    longestFrame = std::max(longestFrame, now - std::exchange(lastFrame, now));
    longestWork = std::max(longestWork, work - std::exchange(lastWork, work));
  });
  std::printf(
      " values   first page   longest frame   most work in a frame\n");  // the first line includes compiling the views
  // Rows are only added, up to the count: 10, then none, 89, 901 and 99,000. The second 10 shows
  // the same report once the views are compiled.
  for (int const count : {10, 10, 99, 1'000, 100'000}) {
    program.Fsm.Fire(ValuesFSMEvent::Result);
    for (auto i = std::ssize(program.DataModel.SavedValues()); i < count; ++i) {
      // The index has the 64-bit type of std::ssize on common 64-bit platforms; 99,999 squared is
      // about 10^10 and would overflow 32 bits.
      double const value = std::sin(static_cast<double>(i) / 3000) + 0.1 * std::sin(static_cast<double>(i * i));
      row.Points[0].Values = PsdDevicePoint{100, value, -value, 90, 0, 0, true};
      row.Points[1].Values = LaserDevicePoint{100, value / 1000, value / 2000, -value / 1000};
      program.DataModel.AddMeasurementInstance(row);
    }
    program.DataModel.SetFormattedComment(count - 1, "Bearing housing is warm");
    RunFor(2);
    // The marks are reset only after the pause, as the ticks kept counting while rows were added.
    double const start = lastFrame = bench.Seconds();
    longestFrame = longestWork = 0;
    lastWork = ThreadSeconds();
    program.Fsm.Fire(ValuesFSMEvent::Report);
    auto const& page = dynamic_cast<GenericReportPageVM&>(*program.CurrentVM());
    RunUntil([&] { return !page.ReportIsRendering(); });
    // Draws the window before the time is read, so the first page counts as shown and not just as
    // computed.
    window.grabWindow();
    std::printf("%7d %9.0f ms %12.0f ms %19.0f ms%s\n", count, (bench.Seconds() - start) * 1000, longestFrame * 1000,
                longestWork * 1000, page.HasFailed() ? "  FAILED" : "");
  }
}
