// Opens the report page of the values program in the real window. Goals: the first page is on screen in under 0.5 s,
// and no frame takes longer than 1/30 s meanwhile. Run it with tools/with-screen.

#include <QGuiApplication>
#include <QQmlApplicationEngine>
#include <QQuickWindow>
#include <QTemporaryDir>
#include <cstdio>
#include <ctime>

#include "app/MainApplication.h"
#include "programs/values/ValuesProgram.h"
#include "reports/page/GenericReportPageVM.h"

using namespace Kavrel::Orvo;
using namespace Kavrel::Orvo::Values;

namespace {

void RunUntil(std::function<bool()> const& condition) {
  while (!condition()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

// Unlike the clock, this does not count the time in which other programs have the processor.
double MainThreadSeconds() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

}  // namespace

int main(int argc, char** argv) {
  QGuiApplication const qt(argc, argv);
  QTemporaryDir const folder;
  Clock const clock;
  Host host;
  FrameLoop frames(clock);
  MainApplication application(clock, host, frames, folder.path());
  QQmlApplicationEngine engine;
  application.Frame.ProvideTo(engine);
  application.Dialogs.ProvideTo(engine);
  application.Start();
  frames.Start();
  engine.load(QUrl("qrc:/qt/qml/Orvo/App/RootWindow.qml"));
  auto& window = dynamic_cast<QQuickWindow&>(*engine.rootObjects().value(0));

  application.Sessions.StartSession(ProgramType::Values);
  application.Programs.LoadProgram(ProgramType::Values);
  auto& program = dynamic_cast<ValuesProgram&>(*application.Programs.Running());
  RunUntil([&] { return application.DeviceManager.Slots()[0]->Select(11111); });
  RunUntil([&] { return application.DeviceManager.Slots()[1]->Select(999992); });
  RunUntil([&] { return program.Logic.CanManualTakeValue(); });
  program.Logic.ManualTakeValue();
  ValuesMeasurementInstance row = program.DataModel.SavedValues().front();

  double lastFrame = 0, longestFrame = 0, lastWork = 0, longestWork = 0;
  auto const ticks = frames.Frame.Subscribe([&] {
    double const now = clock.Seconds(), work = MainThreadSeconds();
    longestFrame = std::max(longestFrame, now - std::exchange(lastFrame, now));
    longestWork = std::max(longestWork, work - std::exchange(lastWork, work));
  });
  std::printf(
      " values   first page   longest frame   most work in a frame\n");  // the first line includes compiling the views
  for (int const count : {10, 10, 99, 1'000, 100'000}) {
    program.Fsm.Fire(ValuesFSMEvent::Result);
    for (auto i = std::ssize(program.DataModel.SavedValues()); i < count; ++i) {
      double const value = std::sin(static_cast<double>(i) / 3000) + 0.1 * std::sin(static_cast<double>(i * i));
      row.Points[0].Values = PsdDevicePoint{100, value, -value, 90, 0, 0, true};
      row.Points[1].Values = LaserDevicePoint{100, value / 1000, value / 2000, -value / 1000};
      program.DataModel.AddMeasurementInstance(row);
    }
    program.DataModel.SetFormattedComment(count - 1, "Bearing housing is warm");
    RunUntil([&, settled = clock.Seconds() + 2] { return clock.Seconds() > settled; });
    double const start = lastFrame = clock.Seconds();
    longestFrame = longestWork = 0;
    lastWork = MainThreadSeconds();
    program.Fsm.Fire(ValuesFSMEvent::Report);
    auto const& page = dynamic_cast<GenericReportPageVM&>(*program.CurrentVM());
    RunUntil([&] { return !page.ReportIsRendering(); });
    window.grabWindow();
    std::printf("%7d %9.0f ms %12.0f ms %19.0f ms%s\n", count, (clock.Seconds() - start) * 1000, longestFrame * 1000,
                longestWork * 1000, page.HasFailed() ? "  FAILED" : "");
  }
  application.Shutdown();
}
