// How long the shaft report takes from the tap to its first page, with its 3D pictures. Goal: under 1.5 s on software
// OpenGL. Run it with tools/with-screen.

#include <QElapsedTimer>
#include <QGuiApplication>
#include <QQmlApplicationEngine>
#include <QQuickWindow>
#include <QTemporaryDir>
#include <cstdio>

#include "app/MainApplication.h"
#include "programs/shaft/ShaftProgram.h"
#include "programs/shaft/model/tests/ModelReadings.h"
#include "reports/page/GenericReportPageVM.h"

using namespace Kavrel::Orvo;
using namespace Kavrel::Orvo::Shaft;

static void RunUntil(std::function<bool()> const& condition) {
  while (!condition()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

int main(int argc, char** argv) {
  QGuiApplication const qt(argc, argv);
  QTemporaryDir const folder;
  Clock const clock;
  Host host;
  FrameLoop frames(clock);
  MainApplication application(clock, host, frames, folder.path(), true);
  QQmlApplicationEngine engine;
  application.Frame.ProvideTo(engine);
  application.Dialogs.ProvideTo(engine);
  application.Start();
  frames.Start();
  engine.load(QUrl("qrc:/qt/qml/Orvo/App/RootWindow.qml"));
  auto const& window = dynamic_cast<QQuickWindow&>(*engine.rootObjects().value(0));
  bool isDrawn = false;
  QObject::connect(&window, &QQuickWindow::frameSwapped, &window, [&] { isDrawn = true; });
  application.Sessions.StartSession(ProgramType::Shaft);
  application.Programs.LoadProgram(ProgramType::Shaft);
  auto& program = dynamic_cast<ShaftProgram&>(*application.Programs.Running());
  ModelMachine const machine;
  EnterDistancesOf(machine, program.DataModel);

  for (int i = 1; i <= 5; ++i) {
    TakeMeasurementOf(machine, program.DataModel, 0, MeasurementMethod::Sweep);
    program.SendEvent(ShaftFSMEvent::Result);
    QElapsedTimer time;
    time.start();
    RunUntil([&] { return time.elapsed() > 3000; });

    time.start();
    program.SendEvent(ShaftFSMEvent::Report);
    auto& page = dynamic_cast<GenericReportPageVM&>(*program.CurrentVM());
    RunUntil([&] { return !page.ReportIsRendering(); });
    isDrawn = false;
    RunUntil([&] { return isDrawn; });
    std::printf("report %d: %.2f s%s\n", i, time.elapsed() / 1000.0, page.HasFailed() ? " FAILED" : "");
  }
  application.Shutdown();
}
