// Ten detectors at 60 samples a second, from a fake Bluetooth service through D-Bus, link, bus and filters. The
// application takes one answer a frame from all units together, so it skips samples. The second run adds frames until
// it can take them all. In the third run, one detector takes 20 seconds to connect, which must not hold up the others.

#include <QGuiApplication>
#include <QTemporaryDir>
#include <QTimer>
#include <cstdio>
#include <ctime>

#include "app/MainApplication.h"
#include "devices/bluez/LinuxRadioHost.h"
#include "devices/bluez/tests/FakeBlueZ.h"
#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/detectors/PsdDetectorModel.h"

using namespace Kavrel::Orvo;

int main(int argc, char** argv) {
  constexpr int Units = 10, Rate = 60, Seconds = 20;
  constexpr auto Type = DetectorTypes::OrvoFex_S;
  // Qt picks its platform plugin when the application object is built, so this has to come first.
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QGuiApplication qt(argc, argv);

  FakeBlueZ service;
  QStringList commands("adapter 1");
  std::map<QString, std::int32_t> serials;
  for (int i = 0; i < Units; ++i) {
    // The last part is a 0 and one digit, so the addresses are well formed for at most ten units.
    QString const address = "00:11:22:33:44:0" + QString::number(i);
    serials[address] = 1000 + i;
    commands << FakeBlueZ::Unit(address, 1000 + i, static_cast<int>(Type), FakeBlueZ::DetectorCharacteristics());
  }
  FakeDetectors const detectors(service, serials, Type);
  service.Start(commands);

  QTemporaryDir const folder;
  Clock const clock;
  FrameLoop frames(clock);
  LinuxRadioHost host(frames, service.BusAddress);
  MainApplication application(clock, host, frames, folder.path());
  application.Start();
  std::vector<DeviceSpecification> wanted;
  for (int i = 0; i < Units; ++i) wanted.push_back({QString::number(i), {Type}});
  application.DeviceManager.Configure(DevicePriority::None, wanted);
  application.DeviceSuperSystem.StartMeasuring();
  frames.Start();

  // Returns the share of a core that this process took.
  auto const runFor = [&](double seconds) {
    // This clock adds up the processor time of all threads, so the share can pass 100 %. One
    // second of it in a run of 20 s gives 5 %.
    auto const start = std::clock();
    QEventLoop loop;
    QTimer::singleShot(static_cast<int>(seconds * 1000), &loop, &QEventLoop::quit);
    loop.exec();
    return 100.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / seconds;
  };
  // The fake service is polled in the application's own frames, so this work is part of the
  // measured share.
  auto const answer = frames.Frame.Subscribe([&] { service.Poll(0); });
  std::printf("before connecting     %5.1f %% of a core\n", runFor(3));
  for (int i = 0; i < Units; ++i) {
    // Units connect one after another, each in the slot with its own index. Selected() is read
    // only once Select has returned true.
    auto& slot = *application.DeviceManager.Slots()[i];
    while (!slot.Select(1000 + i) || slot.Selected()->State() != DetectorState::Connected) runFor(0.05);
  }
  runFor(3);

  std::map<IDevice const*, long> last;
  long received = 0, disordered = 0;
  auto const count = application.DeviceManager.DeviceUpdated.Subscribe([&](IDevice& device) {
    double const value = dynamic_cast<PsdDetectorModel&>(device).DataRaw.DoubleProperties().value(Property::Psd0X, NAN);
    // Reads the position as a count in steps of 1/1024, so 0.25 becomes 256. A device without the
    // property counts as 0.
    long const number = std::isnan(value) ? 0 : std::lround(value * 1024);
    long const before = std::exchange(last[&device], number);
    // A repeated value is not a new sample, and a lower one is out of order. From a start at 0,
    // the numbers 5, 7, 7, 6 give 3 received and 1 out of order.
    received += number != before;
    disordered += number < before;
  });
  QTimer moreFrames;
  moreFrames.setTimerType(Qt::PreciseTimer);
  moreFrames.callOnTimeout([&] { frames.Step(); });
  for (char const* name : {"60 frames a second", "1,000 frames a second"}) {
    // Otherwise the first sample of the second stream would be compared with the last one of the
    // first stream, and could count as out of order.
    last.clear();
    received = disordered = 0;
    service.Do(QString("stream %1 %2 %3").arg(LEGuids::QKHANDLE_MEASUREMENT_DATA).arg(Rate * Seconds).arg(Rate));
    double const share = runFor(Seconds);
    // Late samples still count, but this time is not in the share.
    runFor(2);
    std::printf("%-21s %5.1f %% of a core, %ld of %d samples, %ld out of order\n", name, share, received,
                Units * Rate * Seconds, disordered);
    moreFrames.start(1);
  }

  moreFrames.stop();
  QString const slow = serials.begin()->first;
  for (QString const command : {"slow %1 1", "away %1 1", "away %1 0"}) service.Do(command.arg(slow));
  std::map<IDevice const*, std::pair<std::uint32_t, double>> readings;
  double oldest = 0;
  auto const measureAge = application.DeviceManager.DeviceUpdated.Subscribe([&](IDevice const& device) {
    auto& [number, time] = readings[&device];
    if (device.State() != DetectorState::Connected || std::exchange(number, device.ReadingNumber()) == number) return;
    // A time of 0 means that the device has no reading yet, so its first one only sets the time
    // and gives no gap.
    double const before = std::exchange(time, clock.Seconds());
    if (before > 0) oldest = std::max(oldest, time - before);
  });
  service.Do(QString("stream %1 %2 20").arg(LEGuids::QKHANDLE_MEASUREMENT_DATA).arg(20 * Seconds));
  runFor(1);
  oldest = 0;  // it has waited for the first values
  // With the second above, this makes 19 s. The stream of 400 samples at 20 a second lasts longer
  // than that, so its end does not show up as a gap.
  runFor(Seconds - 2);
  std::printf("While one detector connects, the values of the others are at most %.2f s old\n", oldest);
  application.Shutdown();
}
