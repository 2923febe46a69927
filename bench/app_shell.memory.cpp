// Opens every program in one sitting, with all its pages and its report, and prints what the application takes after
// each: first in all, then without the libraries and files that it maps. Goal: less than 300 MB at the end, with software
// OpenGL. Run it with tools/with-screen.

#include <malloc.h>

#include "BenchApplication.h"
#include "platform/EnumName.h"
#include "programs/framework/ProgramBase.h"
#include "reports/page/GenericReportPageVM.h"

using namespace Kavrel::Orvo;

namespace {

int AnonymousMegabytes() {
  QFile maps("/proc/self/smaps_rollup");
  if (!maps.open(QIODevice::ReadOnly)) return 0;
  for (QByteArray const& line : maps.readAll().split('\n')) {
    if (line.startsWith("Anonymous:")) return line.mid(10).chopped(2).trimmed().toInt() / 1024;
  }
  return 0;
}

void Print(QString const& after) {
  std::printf("%-16s %6d MB %6d MB   %zu MB on the heap\n", qPrintable(after), LayoutRootViewModel::PSS(),
              AnonymousMegabytes(), mallinfo2().uordblks >> 20);
  std::fflush(stdout);
}

}  // namespace

int main(int argc, char** argv) {
  BenchApplication bench(argc, argv);
  MainApplication& application = bench.Application;
  auto const& window = bench.Window();
  RunUntilDrawn(window);
  Print("main menu");
  for (ProgramType const type :
       {ProgramType::Shaft, ProgramType::Vertical, ProgramType::Train, ProgramType::DetachedCardan,
        ProgramType::Pulvo, ProgramType::Values, ProgramType::Vib, ProgramType::Tremora,
        ProgramType::Twist, ProgramType::BasicFlatness, ProgramType::Straightness, ProgramType::BoreCenter}) {
    auto& program = bench.Open<ProgramBase>(type);
    RunFor(2);
    for (auto const& activity : program.WorkflowModel.Activities) {
      activity->ActiveTask()->property("Command").value<Command*>()->Execute();
      RunFor(1);
      if (auto const* const report = dynamic_cast<GenericReportPageVM const*>(program.CurrentVM())) {
        RunUntil([&] { return !report->ReportIsRendering(); });
        RunFor(1);
      }
    }
    application.Programs.LoadProgram(ProgramType::MainMenu);
    RunFor(2);
    Print(EnumName(type));
  }
}
