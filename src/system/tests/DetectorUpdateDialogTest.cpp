#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/services/detectors/DeviceUtils.h"
#include "devices/services/devices/DeviceSuperSystem.h"
#include "devices/services/tests/DeviceManagerFixture.h"
#include "system/firmware/DetectorUpdateDialogVM.h"
#include "updates/firmware/DetectorUpdateFSM.h"

namespace Kavrel::Orvo {
namespace {

class DetectorUpdateDialogTest : public DeviceManagerFixture {
 protected:
  // What the application has written to the detector's laser.
  QList<int> LaserWrites() const {
    QList<int> values;
    for (auto const& message : Proxy.Sent) {
      auto const* const write = message->As<Write>();
      if (auto const* const value = write ? write->Values.Get(Property::LaserEnable) : nullptr)
        values << value->UnboxInt();
    }
    return values;
  }
};

// The next program can't switch the laser on: the detector is no longer polled, so it is soon disconnected.
TEST_F(DetectorUpdateDialogTest, SwitchesTheLaserOnAgainAndLetsGoOfTheDetectorWhenItIsClosed) {
  TestLexicon const texts;
  UnitAndResolutionHandler const units;
  DeviceManager manager(Proxy, Configuration, Unit,
                        [&](Resource const& resource) { return DeviceUtils::CreateDevice(resource, Proxy, units); });
  DeviceSuperSystem system(manager, Proxy);
  DetectorUpdateService const service{Proxy,         Configuration,        [] { return QString(); },
                                      Folder.path(), [] { return false; }, [] { return true; }};
  DetectorUpdateDialogVM dialog(system, service, texts);
  dialog.OnEnter();
  ListR list(0, 0);
  list.Resources = {{7,
                     {{Property::Type, UnitType::S},
                      {Property::LaserType, LaserType::PointDualAxis},
                      {Property::EMTY, static_cast<std::int32_t>(DetectorTypes::OrvoHol_S)},
                      {Property::ConnectionState, static_cast<std::int32_t>(DetectorState::Connected)}}}};
  manager.HandleListR(list);
  ASSERT_TRUE(manager.Slots().front()->Select(7));
  EXPECT_EQ(LaserWrites(), QList<int>({0}));
  dialog.OnExit();
  EXPECT_EQ(LaserWrites(), QList<int>({0, 1}));
  EXPECT_EQ(manager.Slots().front()->Selected(), nullptr) << "the next program would take it";
}

}  // namespace
}  // namespace Kavrel::Orvo
