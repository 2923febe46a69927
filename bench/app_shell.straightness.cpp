// How long taking a value and changing the reference mode hold the main thread, in the real window, with 200 points.
// Goal: under 16 ms each. Run it with tools/with-screen.

#include <QElapsedTimer>
#include <QGuiApplication>
#include <QQmlApplicationEngine>
#include <QQuickWindow>
#include <QTemporaryDir>
#include <cstdio>
#include <ctime>

#include "app/MainApplication.h"
#include "programs/straightness/StraightnessProgram.h"

using namespace Kavrel::Orvo;

namespace {

// Of this thread, so that other work on the machine does not count.
double CpuMilliseconds() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

void Measure(char const* name, std::function<void(int)> const& action) {
  std::vector<double> times;
  for (int i = 0; i < 21; ++i) {
    QElapsedTimer pause;
    for (pause.start(); pause.elapsed() < 100;) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    double const start = CpuMilliseconds();
    action(i);
    times.push_back(CpuMilliseconds() - start);
  }
  std::ranges::sort(times);
  std::printf("  %-32s median %6.1f ms, longest %6.1f ms\n", name, times[times.size() / 2], times.back());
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

  for (auto const& [type, readings] : {std::pair(ProgramType::Straightness, 1), {ProgramType::BoreCenter, 8}}) {
    application.Sessions.StartSession(type);
    application.Programs.LoadProgram(type);
    auto& program = dynamic_cast<Straightness::StraightnessProgram&>(*application.Programs.Running());
    auto& data = program.DataModel;
    data.CreateMultiplePoints(200);
    for (int i = 0; i < 200 * readings; ++i) {
      data.MeasurePoint(data.CurrentData()[i / readings].Id, std::cos(i * 0.7) / 10, std::sin(i * 0.3) / 10,
                        45.0 * (i % 8) - 170);
    }
    data.SpreadPointsByPositions(0, 19900);
    program.MeasurementLogic.SetReference(RefMode::BestFitZero);
    std::printf("%s, 200 points with %d readings each\n", qPrintable(EnumName(type)), readings);

    program.Fsm.Fire(Straightness::StraightnessFSMEvent::Measure);
    while (!application.DeviceManager.Slots()[1]->Select(22222))
      QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    auto const changeMode = [&](int i) {
      program.MeasurementLogic.SetReference(i % 2 ? RefMode::BestFitZero : RefMode::BestFitAverage);
    };
    Measure("storing a value", [&](int i) { data.MeasurePoint(data.CurrentData()[i].Id, 0.01, 0.02, 20); });
    Measure("reference mode, measuring page", changeMode);
    program.Fsm.Fire(Straightness::StraightnessFSMEvent::Result);
    Measure("reference mode, result page", changeMode);
    application.Sessions.EndSession();
  }
  application.Shutdown();
}
