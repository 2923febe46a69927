/*
 * Builds a RuntimeDevice on scripted system properties and checks the type and version it derives
 * from them; a second test counts the calls that camera requests lead to.
 */
#include "platform/RuntimeDevice.h"

#include <gtest/gtest.h>

#include "testing/ScriptedHost.h"

namespace Kavrel::Orvo {
namespace {

TEST(RuntimeDevice, DistinguishesTheMakersDisplayUnitsFromOthers) {
  struct {
    QString Product;
    RuntimeDeviceType Type;
    QString Version;
  } const cases[] = {{"msm8996", RuntimeDeviceType::OrvoPasRev2, "OPM1"},
                     {"rq17", RuntimeDeviceType::OrvoRudRev1, "2"},
                     {"rq18", RuntimeDeviceType::ThirdParty, "-1"},
                     {"", RuntimeDeviceType::ThirdParty, "-1"}};
  // The other properties are the same for all units, so the product alone decides: msm8996 takes
  // its version from ro.build.id, rq17 the 2 out of V2.3.1, and the other products get -1.
  for (auto const& unit : cases) {
    ScriptedHost host;
    host.SystemProperties = {
        {"ro.product.device", unit.Product}, {"ro.build.id", "OPM1"}, {"ro.amobile.software.version", "V2.3.1"}};
    RuntimeDevice const device(host);
    EXPECT_EQ(device.DeviceType, unit.Type) << unit.Product.toStdString();
    EXPECT_EQ(device.SystemVersion(), unit.Version) << unit.Product.toStdString();
    EXPECT_NO_THROW(device.SetPlatformProperty("serial", "7"));  // there is no such folder here
    EXPECT_EQ(device.PlatformProperty("serial"), "");
  }
}

TEST(Host, AsksForTheCameraOnlyOnce) {
  ScriptedHost host;
  QList<bool> answers;
  auto const ask = [&] { host.RequestCameraAccess([&](bool isGranted) { answers << isGranted; }); };
  host.MissingPermissions = {"android.permission.CAMERA"};
  host.IsAvailable = false;  // the user refuses
  ask();
  host.IsAvailable = true;
  ask();
  ask();
  EXPECT_EQ(answers, QList({false, true, true}));
  // Three questions, two calls: after the refusal the host asks again, and once access is granted
  // the answer comes without a call.
  EXPECT_EQ(host.TakeCalls().size(), 2);
}

}  // namespace
}  // namespace Kavrel::Orvo
