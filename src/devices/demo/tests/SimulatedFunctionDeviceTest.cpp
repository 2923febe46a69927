/*
 * Tests a simulated level and a simulated laser that answer reads and writes of function
 * properties. Both draw on one settings object, so a change of the settings shows in the next
 * read. Measured values come from GetData, states and offsets from GetControl, and WriteControl
 * changes the device and returns an answer for what was written. The last test feeds such answers
 * to a DeviceModel, to show that a simulated device can stand in for one on the bus.
 */
#include "devices/demo/SimulatedFunctionDevice.h"

#include <gtest/gtest.h>

#include "devices/services/detectors/DeviceModel.h"
#include "devices/services/functions/Inclinometer.h"
#include "devices/services/functions/Node.h"
#include "devices/services/functions/Operation.h"
#include "devices/services/tests/SentMessages.h"

using namespace Kavrel::Orvo;

namespace {

class SimulatedFunctionDeviceTest : public testing::Test {
 protected:
  // Null when the device does not report it.
  static PropertyValue const* Find(std::vector<FunctionPropertyUpdate> const& updates, DeviceFunction function,
                                   std::uint8_t property, std::uint8_t parameter) {
    auto const update = std::ranges::find(updates, function, &FunctionPropertyUpdate::FunctionIdentifier);
    if (update == updates.end()) return nullptr;
    auto const found = std::ranges::find(update->Properties, property, &PropertyUpdate::PropertyId);
    return found != update->Properties.end() ? found->Parameters.Get(parameter) : nullptr;
  }
  // The device must report the parameter, since the result of Find is dereferenced. It is returned
  // by value because Find points into the local list.
  PropertyValue Control(DeviceFunction function, std::uint8_t property, std::uint8_t parameter) {
    auto const control = Laser.GetControl();
    return *Find(control, function, property, parameter);
  }
  // Throws when the device does not report the function; the property itself must be there and
  // hold a double.
  double Measured(DeviceFunction function, std::uint8_t property) {
    for (auto const& update : Laser.GetData()) {
      if (update.FunctionIdentifier == function) return update.Values.Get(property)->UnboxDouble();
    }
    throw std::out_of_range("not measured");
  }
  std::vector<FunctionPropertyUpdate> Write(DeviceFunction function, std::uint8_t property, std::uint8_t parameter,
                                            PropertyValue const& value) {
    return Laser.WriteControl({{function, {{property, {{parameter, value}}}}}});
  }

  // Declared before the devices, because members are built in this order and both devices are
  // given the settings.
  SimulationSettings Settings;
  SimulatedLevel Level{999999, Settings, false};
  SimulatedLaser Laser{999992, Settings, false};
};

TEST_F(SimulatedFunctionDeviceTest, ReportsOnlyWhatItHas) {
  auto const data = Level.GetData();
  ASSERT_EQ(data.size(), 3u);
  // The level measures tilt along X alone: TiltY is missing here, and its zero offset is missing
  // from the control values below.
  EXPECT_EQ(data[0].Values,
            (PropertyMap<std::uint8_t>{{Tilt::Property::TiltX, 0.0}, {Tilt::Property::Temperature, 27.6}}));
  EXPECT_EQ(data[1].Values.size(), 3u);
  auto const control = Level.GetControl();
  EXPECT_TRUE(Find(control, Operation::Id, Operation::Property::ZeroState, Action::Status));
  EXPECT_FALSE(Find(control, Operation::Id, Operation::Property::XAxis, Action::Date));
  EXPECT_FALSE(Find(control, Tilt::Id, Tilt::Property::TiltY, Action::ZeroOffset));
  EXPECT_FALSE(Find(control, DeviceFunction::Laser, 2, Action::Start));
}

TEST_F(SimulatedFunctionDeviceTest, MeasuresMovesAndSetsZero) {
  Settings.TiltY = 0.5;
  Settings.InclinometerZX = 10;
  Settings.InclinometerXY = 7;
  Settings.SimulateValues = true;
  Settings.Time = 25;
  EXPECT_DOUBLE_EQ(Measured(Tilt::Id, Tilt::Property::TiltY), 0.5 + 0.01 * std::sin(16 * 0.5));
  // At time 25 the simulated motion adds 3 to the ZX setting of 10, while XY stays at its setting.
  EXPECT_DOUBLE_EQ(Measured(Inclinometer::Id, Inclinometer::Property::IncZX), 13);
  EXPECT_DOUBLE_EQ(Measured(Inclinometer::Id, Inclinometer::Property::IncXY), 7);

  Write(Inclinometer::Id, Inclinometer::Property::IncZX, Action::IndexOffset, 3.0);
  // The index offset is subtracted from the reading: 13 - 3 = 10.
  EXPECT_DOUBLE_EQ(Measured(Inclinometer::Id, Inclinometer::Property::IncZX), 10);
  Write(Operation::Id, Operation::Property::ZeroState, Action::Step, std::int8_t{1});
  // Setting zero takes the present reading as the new zero. The offset is stored with the opposite
  // sign, -10, and added: 10 - 10 = 0.
  EXPECT_DOUBLE_EQ(Measured(Inclinometer::Id, Inclinometer::Property::IncZX), 0);
  EXPECT_EQ(Control(Inclinometer::Id, Inclinometer::Property::IncZX, Action::ZeroOffset), PropertyValue(-10.0));
  Write(Operation::Id, Operation::Property::ZeroState, Action::Step, std::int8_t{0});
  // Step 0 takes back the zero but not the index offset, so the reading is 10 and not 13.
  EXPECT_DOUBLE_EQ(Measured(Inclinometer::Id, Inclinometer::Property::IncZX), 10);

  Write(Operation::Id, Operation::Property::XAxis, Action::Step, std::int8_t{1});
  // The date holds the year above its lowest 11 bits, so this asks for the year 2000 or later.
  EXPECT_GT(Control(Operation::Id, Operation::Property::XAxis, Action::Date).UnboxUInt(), 2000u << 11);
  Write(Operation::Id, Operation::Property::XAxis, Action::Step, std::int8_t{0});
  // Step 0 on the X axis also drops the index offset, which brings back the 13 of the beginning.
  EXPECT_DOUBLE_EQ(Measured(Inclinometer::Id, Inclinometer::Property::IncZX), 13);
}

TEST_F(SimulatedFunctionDeviceTest, AcknowledgingAWarningEndsIt) {
  Settings.ShakeWarning = Settings.TemperatureWarning = true;
  // The state adds up the warnings: 1 for shaking and 2 for temperature make 3. Writing a 1 below
  // takes away the shake warning and leaves 2.
  EXPECT_EQ(Control(Node::Id, Node::Property::State, Action::Status), PropertyValue(3));
  Write(Node::Id, Node::Property::State, Action::Status, std::uint16_t{1});
  EXPECT_EQ(Control(Node::Id, Node::Property::State, Action::Status), PropertyValue(2));
  Write(Node::Id, Node::Property::State, Action::Request, std::uint16_t{1});
  EXPECT_EQ(Control(Node::Id, Node::Property::State, Action::Status), PropertyValue(0));
  // The warning is gone from the state although its setting is still on, so the device remembers
  // an acknowledgement apart from the setting.
  EXPECT_TRUE(Settings.TemperatureWarning);
}

TEST_F(SimulatedFunctionDeviceTest, AnswersEveryWrittenParameter) {
  // The first two updates address the same property, and each must still get an answer of its own.
  std::vector<FunctionPropertyUpdate> const updates{
      {DeviceFunction::View, {{6, {{Action::Step, 1}}}}},
      {DeviceFunction::View, {{6, {{Action::Step, 2}}}}},
      {DeviceFunction::Table, {{1, {{Action::Start, "x"}, {Action::Step, 5}}}}}};
  for (int const accepted : {1, 0}) {
    Settings.FailControl = !accepted;
    auto const answer = Laser.WriteControl(updates);
    ASSERT_EQ(answer.size(), 3u);
    // The answer repeats each parameter with 1 for accepted or 0 for refused in place of the
    // written value, be it a text or a number.
    EXPECT_EQ(answer[2].Properties[0].Parameters,
              (PropertyMap<std::uint8_t>{{Action::Start, accepted}, {Action::Step, accepted}}));
    // The refused round must leave the value of the accepted one in place.
    EXPECT_EQ(Control(DeviceFunction::View, 6, Action::Step), PropertyValue(std::uint8_t{1}));
  }
}

TEST_F(SimulatedFunctionDeviceTest, ConfigureADeviceModel) {
  ManualClock time;
  FrameLoop frames(time);
  SentMessages proxy(frames);
  UnitAndResolutionHandler const units;
  for (auto const* const unit : std::initializer_list<SimulatedFunctionDevice const*>{&Level, &Laser}) {
    DeviceModel device(unit->Identity.SerialNumber, unit->Identity.Type, proxy, units);
    FunctionReadResponse response(0, 0);
    response.Configuration = unit->GetConfiguration();
    response.Control = unit->GetControl();
    response.Data = unit->GetData();
    device.UpdateProperties(response);
    ASSERT_TRUE(device.IsConfigured());
    EXPECT_EQ(device.Function(DeviceFunction::Laser) != nullptr, unit == &Laser);
    EXPECT_EQ(device.BatteryPercentage(), std::trunc(Settings.BatteryPercentage));
    // An exact comparison works because simulated motion is off, so reading again gives the same
    // value.
    EXPECT_EQ(device.Function<Tilt>()->X.Value(), Measured(Tilt::Id, Tilt::Property::TiltX));
    EXPECT_TRUE(device.Function<Node>()->CurrentTime().isValid());
    // The display and the filter of the device follow the user.
    EXPECT_EQ(proxy.Sent.size(), 3u);
    // The proxy serves both devices, and the count of three is for one device.
    proxy.Sent.clear();
  }
}

}  // namespace
