#include "devices/services/devices/DetectorInfo.h"

#include <gtest/gtest.h>

#include "devices/bus/messages/PropertyNames.h"
#include "testing/Printers.h"

namespace Kavrel::Orvo {
namespace {

TEST(DetectorInfo, KeepsItsStoredForm) {
  DetectorInfo const info{.SerialNumber = 11111,
                          .EMTY = 69,
                          .StaticProperties = {{Property::Type, UnitType::M},
                                               {Property::UnitName, "OrvoHolM"},
                                               {Property::IsDemoDetector, true},
                                               {Property::PsdType, "PointDualAxis"},
                                               {Property::PsdFixtureOffset, NoValue},
                                               {Property::ExCertified, true}},
                          .DynamicProperties = {"battery.percentage", "inc.XY"},
                          .SlotName = "M"};
  QByteArray const xml = ToXml(info);
  EXPECT_TRUE(xml.contains("<Property Name=\"type\">M</Property>")) << xml.toStdString();
  EXPECT_TRUE(xml.contains("<Property Name=\"unit.isdemo\">True</Property>"));
  EXPECT_TRUE(xml.contains("<DynamicProperties>battery.percentage, inc.XY</DynamicProperties>"));

  auto const read = FromXml<DetectorInfo>(xml);
  EXPECT_EQ(read, info);
  EXPECT_EQ(read.DynamicProperties, info.DynamicProperties);
  EXPECT_EQ(read.Type(), UnitType::M);
  EXPECT_EQ(read.UnitName(), "OrvoHolM");
  EXPECT_TRUE(read.IsDemo());
  EXPECT_TRUE(read.IsPoint());
  EXPECT_TRUE(std::isnan(read.StaticProperties.Get(Property::PsdFixtureOffset)->UnboxDouble()));
  // The certification is not stored.
  EXPECT_FALSE(read.IsExCertified());
}

TEST(DetectorInfo, KeepsThePropertiesBeforeAnInvalidOne) {
  auto const read = FromXml<DetectorInfo>(QByteArray(R"(<DetectorInfo SerialNumber="7"><StaticProperties>
      <Property Name="LaserType">Point</Property><Property Name="colour">red</Property>
      <Property Name="unit.isdemo">perhaps</Property><Property Name="unit.name">Late</Property>
      </StaticProperties><DynamicProperties/></DetectorInfo>)"));
  EXPECT_EQ(read.StaticProperties, (PropertyCollection{{Property::LaserType, LaserType::PointDualAxis}}));
}

}  // namespace
}  // namespace Kavrel::Orvo
