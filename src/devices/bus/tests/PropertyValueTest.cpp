#include <gtest/gtest.h>

#include <limits>

#include "devices/bus/messages/Message.h"
#include "devices/bus/messages/PropertyNames.h"

namespace Kavrel::Orvo {

namespace {

double const NaN = std::numeric_limits<double>::quiet_NaN();
int const NoInt = std::numeric_limits<int>::min();

TEST(PropertyValue, ReadsEveryNumberAsAnInteger) {
  struct {
    PropertyValue Value;
    int Expected;
  } const cases[] = {
      {2.9, 2},
      {-2.9, -2},
      {NaN, NoInt},
      {std::numeric_limits<double>::infinity(), NoInt},
      {3e9, NoInt},
      {"-7", -7},
      {"12a", 0},
      {QByteArray("12"), 12},
      {std::uint8_t{200}, 200},
      {std::int8_t{-1}, -1},
      {std::int16_t{-300}, -300},
      {std::uint16_t{65535}, 65535},
      {std::uint32_t{4294967295}, -1},
  };
  for (auto const& [value, expected] : cases) EXPECT_EQ(value.UnboxInt(), expected) << value.ToString().toStdString();
}

TEST(PropertyValue, ConvertsOnlyBetweenSuitableTypes) {
  EXPECT_EQ(PropertyValue("S").UnboxUnitType(), UnitType::S);
  EXPECT_EQ(PropertyValue("1").UnboxUnitType(), UnitType::M);
  EXPECT_THROW(PropertyValue("s").UnboxUnitType(), std::runtime_error);
  EXPECT_EQ(PropertyValue("Dudoror").UnboxEnum<ProtocolHint>(), ProtocolHint::Dudoror);
  EXPECT_THROW(PropertyValue(5).UnboxEnum<ProtocolHint>(), std::runtime_error);
  EXPECT_TRUE(PropertyValue(std::int8_t{-1}).UnboxBool());
  EXPECT_EQ(PropertyValue(std::int8_t{-1}).UnboxByteArray(), QByteArray("\xFF"));
  EXPECT_EQ(PropertyValue(std::uint16_t{0x1234}).UnboxByteArray(), QByteArray("\x34\x12"));
  EXPECT_EQ(PropertyValue("aä").UnboxByteArray(), QByteArray("a?"));
  try {
    PropertyValue("3.5").UnboxDouble();
    FAIL();
  } catch (std::runtime_error const& error) {
    EXPECT_STREQ(error.what(), "Cannot UnboxDouble. Type of Value is String");
  }
}

TEST(PropertyValue, ComparesEveryType) {
  EXPECT_EQ(PropertyValue(NaN), PropertyValue(NaN));
  EXPECT_EQ(PropertyValue(std::uint16_t{5}), PropertyValue(std::uint16_t{5}));
  EXPECT_NE(PropertyValue(std::uint32_t{5}), PropertyValue(std::uint32_t{6}));
  EXPECT_NE(PropertyValue(std::uint16_t{5}), PropertyValue(5));
  EXPECT_EQ(PropertyValue(FilteredPsdValues{1, 2, NaN, 4}), PropertyValue(FilteredPsdValues{1, 2, NaN, 4}));
}

TEST(PropertyValue, NumbersInstances) {
  EXPECT_EQ(PropertyExtensions::AddInstance("psd", 2), "psd:2");
  EXPECT_EQ(PropertyExtensions::AddInstance("psd", std::nullopt), "psd");
  EXPECT_EQ(PropertyExtensions::GetInstanceId("psd:2"), 2);
  EXPECT_EQ(PropertyExtensions::GetInstanceId("psd:x"), std::nullopt);
  EXPECT_EQ(PropertyExtensions::RemoveInstance("psd:2"), "psd");
  EXPECT_EQ(PropertyExtensions::RemoveInstance(":2"), ":2");
}

TEST(Resource, ReturnsItsTypeFromItsProperties) {
  Resource resource{11111, {{Property::Type, UnitType::M}, {Property::IsDemoDetector, true}}};
  EXPECT_EQ(resource.UnitType(), UnitType::M);
  EXPECT_EQ(resource.UnitTypeName(), "M");
  EXPECT_EQ(resource.LaserType(), LaserType::Unknown);
  EXPECT_TRUE(resource.IsDemo());
  EXPECT_FALSE(resource.IsTest());

  Resource const same{11111, {{Property::IsDemoDetector, true}, {Property::Type, UnitType::M}}};
  EXPECT_EQ(resource, same);
  resource.Properties.Set(Property::IsDemoDetector, false);
  EXPECT_NE(resource, same);
}

TEST(FunctionPropertyUpdate, MergesParametersOfItsOwnFunction) {
  FunctionPropertyUpdate update{DeviceFunction::Laser, {{1, {{Action::Status, 1}, {Action::Offset, 2.0}}, {}}}};
  update.Update({DeviceFunction::Psd, {{1, {{Action::Status, 9}}, {}}}});
  update.Update({DeviceFunction::Laser, {{1, {{Action::Status, 3}}, {}}, {2, {}, {}}}});
  ASSERT_EQ(update.Properties.size(), 2u);
  EXPECT_EQ(update.Properties[0].Parameters.Get(Action::Status)->UnboxInt(), 3);
  EXPECT_EQ(update.Properties[0].NumberOfParameters(), 2);
}

TEST(Message, AnswersMatchTheirRequestsByType) {
  EXPECT_TRUE(Read(1, 1).IsReply(FunctionReadResponse(1, 1)));
  EXPECT_TRUE(FunctionReadResponse(1, 1).IsReply(FunctionRead(1, 1)));
  EXPECT_FALSE(Read(1, 1).IsReply(WriteR(1, 1)));
}

TEST(Message, ACloneHasAllContentsOfTheMessage) {
  FunctionReadResponse response(1, 2);
  response.Data = {{DeviceFunction::Psd, {{1, 2.0}}}};
  response.Values.Set(Property::Type, UnitType::M);
  auto const copy = response.Clone();
  copy->Id = 3;
  ASSERT_TRUE(copy->As<FunctionReadResponse>());
  EXPECT_EQ(copy->As<FunctionReadResponse>()->Data.at(0).Values, response.Data.at(0).Values);
  EXPECT_EQ(copy->As<FunctionReadResponse>()->Values, response.Values);
  EXPECT_EQ(response.Id, 1);
  EXPECT_EQ(Error(1, 2, ErrorCode::Busy, "busy").Clone()->As<Error>()->Text, "busy");
  EXPECT_THROW(Abort().Clone(), std::logic_error);
}

}  // namespace

}  // namespace Kavrel::Orvo
