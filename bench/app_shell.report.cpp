// How long the shaft report takes from the tap to its first page, with its 3D pictures. Goal: under 1.5 s on software
// OpenGL. Run it with tools/with-screen.

#include "BenchApplication.h"
#include "programs/shaft/ShaftProgram.h"
#include "programs/shaft/model/tests/ModelReadings.h"
#include "reports/page/GenericReportPageVM.h"

using namespace Kavrel::Orvo;
using namespace Kavrel::Orvo::Shaft;

int main(int argc, char** argv) {
  BenchApplication bench(argc, argv, true);
  auto const& window = bench.Window();
  auto& program = bench.Open<ShaftProgram>(ProgramType::Shaft);
  ModelMachine const machine;
  EnterDistancesOf(machine, program.DataModel);

  for (int i = 1; i <= 5; ++i) {
    TakeMeasurementOf(machine, program.DataModel, 0, MeasurementMethod::Sweep);
    program.SendEvent(ShaftFSMEvent::Result);
    RunFor(3);

    QElapsedTimer time;
    time.start();
    program.SendEvent(ShaftFSMEvent::Report);
    auto& page = dynamic_cast<GenericReportPageVM&>(*program.CurrentVM());
    // Until the first frame with the finished report.
    bool isDrawn = false;
    QObject const listener;
    QObject::connect(&window, &QQuickWindow::frameSwapped, &listener, [&] { isDrawn = !page.ReportIsRendering(); });
    RunUntil([&] { return isDrawn; });
    std::printf("report %d: %.2f s%s\n", i, time.elapsed() / 1000.0, page.HasFailed() ? " FAILED" : "");
  }
}
