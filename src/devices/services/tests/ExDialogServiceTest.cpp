#include "devices/services/devices/ExDialogService.h"

#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/services/tests/DeviceManagerFixture.h"

using namespace Kavrel::Orvo;

namespace {

TEST_F(DeviceManagerFixture, WarnsOfDevicesForExplosiveAtmospheresUntilSwitchedOff) {
  TestLexicon texts;
  UnitAndResolutionHandler units;
  SettingsManager settings(Configuration, units, texts);
  std::vector<std::function<void(bool)>> shown;
  ExDialogService const service(Manager, settings, texts, [&](auto&, auto&, std::function<void(bool)> closed) {
    shown.push_back(std::move(closed));
  });
  Manager.Configure(DevicePriority::None, {{"M", {DetectorTypes::OrvoGar_M}}});
  for (int unit : {1, 2, 3}) {
    List(unit, DetectorTypes::OrvoGar_M, DetectorState::Available, {{Property::ExCertified, unit != 3}});
  }
  Slot(0).Select(3);
  EXPECT_EQ(shown.size(), 0u);
  Slot(0).Select(1);
  Slot(0).Select(2);
  ASSERT_EQ(shown.size(), 1u);
  shown.back()(false);
  Slot(0).Select(1);
  ASSERT_EQ(shown.size(), 2u);
  shown.back()(true);
  Slot(0).Select(2);
  EXPECT_EQ(shown.size(), 2u);
  EXPECT_TRUE(settings.SuppressExWarning());
}

}  // namespace
