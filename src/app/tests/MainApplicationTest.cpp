#include "app/MainApplication.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "devices/bus/tests/ScriptedDudororUnit.h"
#include "devices/links/tests/ScriptedRadio.h"

using namespace Kavrel::Orvo;

namespace {

TEST(MainApplication, ReadsSimulatedUnits) {
  QTemporaryDir folder;
  Clock const clock;
  ScriptedHost host;
  FrameLoop frames(clock);
  MainApplication application(clock, host, frames, folder.path());
  application.Start();
  EXPECT_TRUE(host.TakeCalls().contains("StartScanning"));

  application.DeviceManager.Configure(DevicePriority::None, {{"M", {DetectorTypes::OrvoHol_M}}});
  application.DeviceSuperSystem.StartMeasuring();
  auto& slot = *application.DeviceManager.Slots().front();
  auto const isRead = [&] {
    auto const* const detector = dynamic_cast<Detector const*>(slot.Selected());
    return detector && detector->BatteryPercentage() == 100;
  };
  while (!isRead()) {
    frames.Step();
    slot.Select(22222);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
}

// A level that speaks over the radio, is lost, and comes back by itself.
TEST(MainApplication, ReadsAUnitOverBluetoothLE) {
  Dudoror::ScriptedDudororUnit unit;
  ScriptedRadio radio(ScriptedRadio::Advertising(static_cast<int>(DetectorTypes::OrvoNuv)));
  auto const notify = [&](std::vector<Dudoror::DataPackage> const& packages) {
    for (auto const& [uuid, data] : packages) radio.Notify(uuid, data);
  };
  radio.Written = [&](QString const& uuid, QByteArray const& data) { notify(unit.Write({uuid, data})); };

  QTemporaryDir folder;
  Clock const clock;
  FrameLoop frames(clock);
  MainApplication application(clock, radio, frames, folder.path());
  application.Start();
  application.DeviceManager.Configure(DevicePriority::None, {{"Level", {DetectorTypes::OrvoNuv}}});
  application.DeviceSuperSystem.StartMeasuring();
  auto& slot = *application.DeviceManager.Slots().front();
  auto const readUntilChargeIs = [&](double percent) {
    auto const isRead = [&] {
      auto const* const level = dynamic_cast<Detector const*>(slot.Selected());
      return level && level->BatteryPercentage() == percent;
    };
    while (!isRead()) {
      radio.Advertise();
      notify(unit.Report("01 03 04 05 01 " + QByteArray::number(static_cast<int>(percent), 16)));
      frames.Step();
      slot.Select(1234);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  };
  readUntilChargeIs(100);
  radio.Lose();
  readUntilChargeIs(64);
}

}  // namespace
