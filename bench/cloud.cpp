/*
 * Measures how long one new file takes to reach a test server that already has every other file.
 * Each run fills a fresh folder and the server with the same files, writes the new one to the
 * folder alone, and pairs the two. The time starts once the connection is authorized, and frames
 * are stepped at 60 a second until the new content arrives.
 */
#include <benchmark/benchmark.h>

#include "cloud/tests/CloudFixture.h"

using namespace Kavrel::Orvo;

namespace {

// From the connection until a new measurement is in the cloud, which has all the other files.
void UploadNewest(benchmark::State& state) {
  for (auto _ : state) {
    CloudRig rig;
    for (int i = 0; i < state.range(0); ++i) {
      QByteArray const content = QByteArray::number(i);
      WriteFile(rig.Folder.filePath("Measurements/" + content + ".pdf"), content);
      rig.Server.North.Files.push_back({content + ".pdf", content});
    }
    rig.Write("Measurements/new.pdf", "new");
    rig.Pair(rig.Server.North);
    rig.Until([&] { return rig.Cloud->ConnectionStatus() == Cirrane::ConnectionStatus::Authorized; }, "the connection");
    auto const start = std::chrono::steady_clock::now();
    // The new file is recognised by its content as the last entry of the server's list.
    for (auto frame = start; rig.Server.North.Files.back().Content != "new"; rig.Step(1.0 / 60)) {
      std::this_thread::sleep_until(frame += std::chrono::microseconds(16'667));
    }
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  }
}
BENCHMARK(UploadNewest)
    ->Arg(100)
    ->Arg(1'000)
    ->Arg(5'000)
    ->UseManualTime()
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
  QCoreApplication const application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
