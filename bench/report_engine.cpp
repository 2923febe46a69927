// A ten-page report with eleven pictures, from the filled spreadsheet to the PDF: the engine beside LibreOffice, which
// is measured only where it is installed. Its start is taken out: eleven conversions in one call, less one, divided
// by ten.
#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include <QElapsedTimer>
#include <QGuiApplication>
#include <QStandardPaths>
#include <QTemporaryDir>

#include "reports/engine/pdf/PdfExport.h"
#include "reports/engine/tests/AlignmentSample.h"

using namespace Kavrel::Orvo;

namespace {

// The input that all benchmarks here share: a temporary folder, the fonts and the sample data. The
// constructor saves a first spreadsheet, so each benchmark also works when it is run alone.
class Report {
 public:
  Report() {
    // The script gets the same folder as m_Sample and has to run before the first Fill().
    RunScript("make_templates.py", {m_Folder.path()});
    m_Sample.PhotoCount = 10;
    m_Sample.MeasurementCount = 180;
    Fill().Save(Spreadsheet());
  }
  Workbook Fill() const { return m_Sample.Fill(m_Fonts); }
  QString Spreadsheet() const { return m_Folder.filePath("report.xlsx"); }
  QString Pdf() const { return m_Folder.filePath("report.pdf"); }
  QString Folder() const { return m_Folder.path(); }
  ReportFontCollection const& Fonts() const { return m_Fonts; }

 private:
  // Declared before m_Sample, whose initializer takes the path of this folder.
  QTemporaryDir m_Folder;
  ReportFontCollection const& m_Fonts = ReportFontCollection::OfTheSystem();
  AlignmentSample m_Sample{m_Folder.path()};
};

// Built on the first call, which the benchmarks make ahead of their timed loops.
Report const& TheReport() {
  static Report const report;
  return report;
}

void FillSpreadsheet(benchmark::State& state) {
  Report const& report = TheReport();
  for (auto _ : state) report.Fill().Save(report.Spreadsheet());
}
BENCHMARK(FillSpreadsheet)->Unit(benchmark::kMillisecond);

void SpreadsheetToPdf(benchmark::State& state) {
  Report const& report = TheReport();
  for (auto _ : state)
    SaveAsPdf(Workbook::Load(ReadFile(report.Spreadsheet(), 1 << 26), "report.xlsx"), report.Fonts(), report.Pdf());
  rusage usage;
  getrusage(RUSAGE_SELF, &usage);
  // Linux gives ru_maxrss in KiB, so 204,800 becomes 200 MiB. It is the peak of the whole process
  // since its start, including the filling and any benchmark that ran before.
  state.counters["peak MiB"] = static_cast<double>(usage.ru_maxrss) / 1024;
}
BENCHMARK(SpreadsheetToPdf)->Unit(benchmark::kMillisecond);

double SecondsOfLibreOffice(int count) {
  Report const& report = TheReport();
  // A profile inside the temporary folder keeps the run apart from the user's own settings, and
  // later calls find it ready.
  QStringList arguments{"--headless",   "-env:UserInstallation=file://" + report.Folder() + "/profile",
                        "--convert-to", "pdf",
                        "--outdir",     report.Folder() + "/office"};
  for (int i = 0; i < count; ++i) {
    arguments.push_back(report.Folder() + "/copy" + QString::number(i) + ".xlsx");
    // QFile::copy leaves an existing file alone, so later calls convert the copies that earlier
    // ones made. The copying is done before the timer starts.
    QFile::copy(report.Spreadsheet(), arguments.back());
  }
  QElapsedTimer timer;
  timer.start();
  OutputOf("soffice", arguments);
  return static_cast<double>(timer.elapsed()) / 1000;
}

void SpreadsheetToPdfByLibreOffice(benchmark::State& state) {
  if (QStandardPaths::findExecutable("soffice").isEmpty()) return state.SkipWithError("LibreOffice is not installed");
  SecondsOfLibreOffice(1);  // makes its profile
  // If eleven files take 14 s and one takes 4 s, the result is 1 s for each file.
  for (auto _ : state) state.SetIterationTime((SecondsOfLibreOffice(11) - SecondsOfLibreOffice(1)) / 10);
}
BENCHMARK(SpreadsheetToPdfByLibreOffice)->UseManualTime()->Iterations(3)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
  // Must be set before the application object is made, which picks its platform plugin then. With
  // it, no screen is needed.
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QGuiApplication const application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
