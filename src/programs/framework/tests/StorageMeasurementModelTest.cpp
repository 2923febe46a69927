#include "devices/bus/catalogue/DetectorTypes.h"
#include "programs/framework/StorageMeasurementModelBase.h"
#include "programs/framework/tests/ProgramFixture.h"

namespace Kavrel::Orvo {
namespace {

struct Model : StorageMeasurementModelBase {
  explicit Model(Orvo::DeviceManager& manager) : StorageMeasurementModelBase(manager) {
    DynamicProperties = {Property::Psd0X, Property::PsdFixtureOffset, Property::IncXY};
    StaticProperties = [](Detector const& device) -> PropertyCollection {
      return {{Property::Type, device.Type()}, {Property::PsdFixtureOffset, 2.5}};
    };
  }
};

using StorageMeasurementModelTest = ProgramFixture;

TEST_F(StorageMeasurementModelTest, ReadsEachDeviceIntoItsOwnColumns) {
  Model model(Manager);
  int changes = 0;
  auto const subscription = model.SubscribePropertyChanged("Slots", [&] { ++changes; });
  model.Start();
  Manager.Configure(DevicePriority::None, {{.Name = "S", .DetectorTypes = {DetectorTypes::OrvoHol_S}},
                                           {.Name = "M", .DetectorTypes = {DetectorTypes::OrvoHol_S}}});
  EXPECT_EQ(changes, 1);
  EXPECT_FALSE(model.GetValues({}));

  // The values of an S device have the opposite sign.
  Measure(Select(UnitType::S, LaserType::PointDualAxis, 70001, 1), -1.25, 0);
  Measure(Select(UnitType::S, LaserType::PointDualAxis, 70002, 0), -3.5, 0);
  std::vector<DetectorInfo> const known{{.SerialNumber = 70001, .DynamicProperties = {Property::Psd0X}}};
  auto const point = model.GetValues(known);
  ASSERT_TRUE(point);
  ASSERT_EQ(point->Samples.size(), 2u);
  DataSample const& added = point->Samples[0];
  EXPECT_EQ(added.Detector.SerialNumber, 70002);
  EXPECT_EQ(added.Detector.EMTY, static_cast<int>(DetectorTypes::OrvoHol_S));
  EXPECT_EQ(added.Value(Property::Psd0X), 3.5);
  EXPECT_EQ(added.Value(Property::PsdFixtureOffset), 2.5);  // a constant property
  EXPECT_TRUE(std::isnan(added.Value(Property::IncXY)));
  EXPECT_EQ(point->Samples[1].Data, (std::vector<std::pair<QString, double>>{{Property::Psd0X, 1.25}}));
}

}  // namespace
}  // namespace Kavrel::Orvo
