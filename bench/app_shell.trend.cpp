// Records a trend of 24 hours at one record a second, and opens it again. Goals: memory and the cost of a record stay
// flat; no frame of the redraw takes much longer than its slice of 30 ms. Needs no screen: QT_QPA_PLATFORM=offscreen.

#include <QElapsedTimer>
#include <QGuiApplication>
#include <QTemporaryDir>
#include <QThread>
#include <cstdio>

#include "app/MainApplication.h"
#include "programs/trend/TremoraProgram.h"

using namespace Kavrel::Orvo;
using namespace Kavrel::Orvo::Tremora;

static double Milliseconds(std::function<void()> const& action) {
  QElapsedTimer time;
  time.start();
  action();
  return static_cast<double>(time.nsecsElapsed()) / 1e6;
}

int main(int argc, char** argv) {
  constexpr int Hour = 3600, Day = 24 * Hour;
  QGuiApplication const qt(argc, argv);
  QTemporaryDir const folder;
  Clock const clock;
  Host host;
  FrameLoop frames(clock);
  MainApplication application(clock, host, frames, folder.path());
  application.Start();
  // The frame loop is not started here, so frames happen only where this file steps them.
  auto const runUntil = [&](std::function<bool()> const& condition) {
    for (; !condition(); QThread::msleep(10)) frames.Step();
  };
  // Looks up the running program at each call, because loading the program again below may replace
  // the object, and a kept reference would then dangle.
  auto const program = [&]() -> TremoraProgram& {
    return dynamic_cast<TremoraProgram&>(*application.Programs.Running());
  };

  application.Sessions.StartSession(ProgramType::Tremora);
  application.Programs.LoadProgram(ProgramType::Tremora);
  auto const& places = application.DeviceManager.Slots();
  // The second detector is tried only in a step in which the first one has been selected.
  runUntil([&] { return places[0]->Select(22222) && places[1]->Select(11111); });
  program().DataModel.SetSM(200);
  program().DataModel.SetSC(100);
  program().Fsm.Fire(TremoraFSMEvent::Measure);
  runUntil([&] { return program().MeasureVM.CanTakeValue(); });

  program().DataModel.StartRecording();
  std::printf("hour   ms per record   memory\n");
  for (int hour = 1; hour <= Day / Hour; ++hour) {
    double const time = Milliseconds([&] {
      // The records are taken back to back, without waiting for the seconds between them: 3600
      // calls stand for an hour, 86,400 for the day. The total divided by 3600 is the cost of one
      // record, so 360 ms would print as 0.100.
      for (int i = 0; i < Hour; ++i) program().MeasurementModel.TakeValue();
    });
    // Prints five rows, for the hours 1, 6, 12, 18 and 24, enough to see whether cost or memory
    // grows.
    if (hour == 1 || hour % 6 == 0) std::printf("%4d %15.3f %5d MB\n", hour, time / Hour, LayoutRootViewModel::PSS());
  }
  program().DataModel.StopRecording();

  std::printf("open again: %.0f ms\n", Milliseconds([&] { application.Programs.LoadProgram(ProgramType::Tremora); }));
  std::printf("graphs at once, for a report: %.0f ms\n", Milliseconds([&] { program().Graphs.QuickLoadGraphs(); }));
  auto const& band = program().Graphs.OffsetModel.Model.Series[1].Points;
  std::printf("  %d records in %zu points, the last at %.2f mm\n", program().Graphs.OffsetModel.Points(), band.size(),
              band.back().y());
  // The change of page is the first entry, because it holds the thread just as a frame does. Then
  // each step is timed on its own until the graph has taken in all 86,400 records.
  std::vector<double> times{Milliseconds([&] { program().Fsm.Fire(TremoraFSMEvent::Measure); })};
  while (program().Graphs.OffsetModel.Points() < Day) times.push_back(Milliseconds([&] { frames.Step(); }));
  std::ranges::sort(times);
  std::printf("redraw: %zu frames, median %.0f ms, longest %.0f ms\n", times.size(), times[times.size() / 2],
              times.back());
  application.Shutdown();
}
