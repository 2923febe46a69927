#include "app/MainApplication.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "testing/ScriptedHost.h"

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

}  // namespace
