/*
 * Times how a measurement session is autosaved, archived, loaded and filled with rows. The
 * benchmarks share one LongSession, which Example() builds on its first call and keeps, so what
 * one of them changes there is seen by those that run later. Saving has two steps:
 * PrepareTemporary and PrepareArchive return a function, and calling that function does the
 * writing. Some benchmarks time the first step alone, others both. CopyAttachments and SplitLines
 * show the plain file work for comparison.
 */
#include <benchmark/benchmark.h>

#include <QTemporaryDir>

#include "persistence/datapoints/DataStorage.h"
#include "persistence/document/HorizontalShaftPart.h"
#include "persistence/document/StraightnessPart.h"
#include "persistence/document/ValuesPart.h"
#include "persistence/session/SaveLoadHandler.h"
#include "platform/Files.h"

using namespace Kavrel::Orvo;

namespace {

int constexpr Rows = 10'000;
int constexpr Photos = 20;

// A session with 10,000 recorded readings of two units and 20 photos of 2 MB, as a long day leaves it.
struct LongSession {
  // Members are built from top to bottom and destroyed in reverse. The folder comes first because
  // Config and Files take its path, and it goes last, after the objects that use it. Handler
  // likewise has to precede Open, which it creates.
  QTemporaryDir Folder;
  ConfigManager Config{Folder.path()};
  UnitAndResolutionHandler Units;
  TestLexicon Texts;
  SettingsManager Settings{Config, Units, Texts};
  Host Unit;
  Storage Files{Folder.path(), Settings, Unit};
  SaveLoadHandler Handler{Files, Settings, Texts};
  std::unique_ptr<Session> Open = Handler.NewSession(ProgramType::Values);
  std::shared_ptr<ValuesPart> Part = ValuesPart::CreateNew();

  LongSession() {
    Open->AddPart(Part);
    // ReadRows and SplitLines look up the rows under this same path, so the three places must
    // agree.
    DataStorage storage(*Part, *Open, "/values/data.csv");
    for (int i = 0; i < Rows; ++i) storage.AddPoint(Point(i));
    // Rows 0, 10, 20 and so on to 9,990 get a comment, 1,000 in all.
    for (int i = 0; i < Rows; i += 10) Part->Comments[i] = "Checked again";
    // The buffer may start uninitialized because the next line sets each of its 2,097,152 bytes.
    // Random bytes hardly compress, as is the case with real JPEG files.
    QByteArray photo(2 << 20, Qt::Uninitialized);
    std::generate(photo.begin(), photo.end(), std::rand);
    for (int i = 0; i < Photos; ++i) {
      FileRef const file = Open->LinkAttachment("/Media/" + QString::number(i) + ".jpg");
      Open->Measurement.MediaRefs << file.LocalPath;
      WriteFileSafely(file.PhysicalPath, photo);
    }
  }

  // Builds row i with two samples of four values each. The values of one sample are equal and grow
  // with i: row 100 holds 11112.37 for unit 11111.
  static DataPoint Point(int i) {
    DataPoint point;
    for (int unit : {11111, 22222}) {
      DataSample sample;
      sample.Detector.SerialNumber = unit;
      sample.Detector.DynamicProperties = {"battery.percentage", "inc.XY", "psd0.H.value", "psd0.V.value"};
      for (QString const& name : sample.Detector.DynamicProperties) sample.Data.emplace_back(name, i * 0.0137 + unit);
      point.Samples.push_back(std::move(sample));
    }
    return point;
  }
};

LongSession& Example() {
  static LongSession session;
  return session;
}

// What an autosave costs the main thread, of 16 ms that a frame has, beside writing the files there as well.
void AutoSaveOnMainThread(benchmark::State& state) {
  // The returned function is dropped without a call, so the writing stays out of this figure;
  // WriteOnMainThread includes it.
  for (auto _ : state) benchmark::DoNotOptimize(Example().Handler.PrepareTemporary(*Example().Open));
}
BENCHMARK(AutoSaveOnMainThread)->Unit(benchmark::kMillisecond);

// The largest documents: ten sweeps of a shaft alignment with 200 positions each.
void AutoSaveOfSweeps(benchmark::State& state) {
  auto const session = Example().Handler.NewSession(ProgramType::Shaft);
  auto const part = HorizontalShaftPart::CreateNew(2);
  auto const series = std::make_shared<ShaftMeasurement>();
  for (int i = 0; i < 10; ++i) {
    // Ten sweeps of 200 default-made entries give 2,000 positions in one series.
    series->MeasurementData.emplace_back(MeasurementMethod::Sweep, 0).MeasurementData.resize(200);
  }
  part->Measurements.push_back(series);
  session->AddPart(part);
  for (auto _ : state) benchmark::DoNotOptimize(Example().Handler.PrepareTemporary(*session));
}
BENCHMARK(AutoSaveOfSweeps)->Unit(benchmark::kMillisecond);

// A long rail: 200 points with five readings each.
void AutoSaveOfPoints(benchmark::State& state) {
  auto const session = Example().Handler.NewSession(ProgramType::Straightness);
  auto const part = StraightnessPart::CreateNew();
  for (int i = 0; i < 200; ++i) {
    // Points lie 100 apart, from 0 to 19,900, and hold 1,000 readings together.
    auto& point = part->Points.emplace_back(QUuid::createUuid(), 100.0 * i);
    for (int reading = 0; reading < 5; ++reading) {
      point.AddValue(QUuid::createUuid(), 0.01 * i, 0.02, QDateTime::currentDateTime(), 0.1);
    }
  }
  session->AddPart(part);
  for (auto _ : state) benchmark::DoNotOptimize(Example().Handler.PrepareTemporary(*session));
}
BENCHMARK(AutoSaveOfPoints)->Unit(benchmark::kMillisecond);

void WriteOnMainThread(benchmark::State& state) {
  // The last pair of parentheses calls the function that PrepareTemporary returned.
  for (auto _ : state) Example().Handler.PrepareTemporary (*Example().Open)();
}
BENCHMARK(WriteOnMainThread)->Unit(benchmark::kMillisecond);

// A finished measurement as a file, and back, beside copies of its attached files.
void SaveMeasurement(benchmark::State& state) {
  // The call yields the path of the new archive. Removing it at once keeps archives from piling
  // up, and this small cost is part of the measured time.
  for (auto _ : state) QFile::remove(Example().Handler.PrepareArchive(*Example().Open)());
}
BENCHMARK(SaveMeasurement)->Unit(benchmark::kMillisecond);

void LoadMeasurement(benchmark::State& state) {
  QString const path = Example().Handler.PrepareArchive(*Example().Open)();
  for (auto _ : state) {
    auto const session = Example().Handler.Load(path);
    // Removing the folder of the loaded session is not part of loading, so the clock stands still
    // meanwhile. Without the removal, each pass would leave another unpacked session on the disk.
    state.PauseTiming();
    QDir(session->FullTempPath()).removeRecursively();
    state.ResumeTiming();
  }
}
BENCHMARK(LoadMeasurement)->Unit(benchmark::kMillisecond);

void CopyAttachments(benchmark::State& state) {
  for (auto _ : state) {
    // Each pass needs an empty folder, since QFile::copy does not overwrite and would return at
    // once for a name that exists. The folder is deleted at the end of the pass, within the
    // measured time.
    QTemporaryDir const target(Example().Folder.filePath("copy"));
    for (auto const& [localPath, path] : Example().Open->Measurement.Externals) {
      QFile::copy(path, target.filePath(QFileInfo(path).fileName()));
    }
  }
}
BENCHMARK(CopyAttachments)->Unit(benchmark::kMillisecond);

// All recorded rows, as the values program reads them when it opens, beside splitting the lines alone.
void ReadRows(benchmark::State& state) {
  LongSession& example = Example();
  DataStorage const storage(*example.Part, *example.Open, "/values/data.csv");
  for (auto _ : state) storage.GetPoints([](auto point) { benchmark::DoNotOptimize(point); });
}
BENCHMARK(ReadRows)->Unit(benchmark::kMillisecond);

void SplitLines(benchmark::State& state) {
  QString const path = Example().Open->GetAttachmentFileRef("/values/data.csv")->PhysicalPath;
  for (auto _ : state) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) state.SkipWithError("no file");
    while (!file.atEnd()) benchmark::DoNotOptimize(file.readLine().split(','));
  }
}
BENCHMARK(SplitLines)->Unit(benchmark::kMillisecond);

void RecordReading(benchmark::State& state) {
  // A part of its own and another file name keep these rows away from the ones that ReadRows
  // reads.
  DataStoragePart part;
  DataStorage storage(part, *Example().Open, "/values/other.csv");
  DataPoint const point = LongSession::Point(1);
  for (auto _ : state) storage.AddPoint(point);
  storage.Cleanup();
  // The session is shared, so the entry for this file must not stay in Externals, which
  // CopyAttachments walks through.
  Example().Open->Measurement.Externals.erase("/values/other.csv");
}
BENCHMARK(RecordReading)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
