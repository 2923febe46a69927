/*
 * Tests the simulated units the way a bus sees them. Each unit sits behind a link of its own; a
 * request goes in through a socket, the link works on it when the test calls HandleWaiting, and
 * the answers of all units arrive in one inbox. Time moves when a test advances the clock, which
 * makes measuring times exact. The values come from two settings objects, which the tests change
 * directly or let follow the frames.
 */
#include "devices/bus/catalogue/PsdMode.h"
#include "devices/demo/SimulatedUnits.h"

#include <gtest/gtest.h>

#include "devices/demo/DemoDetectors.h"
#include "devices/demo/DemoLink.h"

using namespace Kavrel::Orvo;
using namespace std::chrono_literals;

namespace {

// A host whose acceleration the test sets through X; it starts at rest.
struct FeelingHost : Host {
  std::optional<float> X = 0;
  std::optional<float> AccelerationX() const override { return X; }
};

// The test plays the device's bus, and steps the time and the link itself.
class SimulatedUnitsTest : public testing::Test {
 protected:
  // The link is made before the socket because it must be listening at its address, the serial
  // number as text, when the socket connects to it.
  SimulatedUnitsTest() {
    for (auto const& unit : Units) {
      auto const address = QString::number(unit->Identity.SerialNumber);
      auto& connection = Connections[unit->Identity.SerialNumber];
      connection.Link = std::make_unique<DemoLink>(Context, address, *unit);
      connection.Socket = Context.Connect(address, Inbox);
    }
  }

  // The clock goes first, so that the frame sees the new time and the settings follow it. Ask
  // moves the clock too but runs no frame, so values set by a test stay as they are during a
  // request.
  void Advance(double seconds) {
    Time.Advance(seconds);
    Frames.Step();
  }

  // The first HandleWaiting takes the request in; the second, after the measuring time of 0.05 s,
  // lets the answer out. The result is null when no answer came.
  MessagePtr Ask(std::int32_t serial, MessagePtr request) {
    auto const& [link, socket] = Connections.at(serial);
    socket.Send(std::move(request));
    link->HandleWaiting();
    Time.Advance(0.05);
    link->HandleWaiting();
    return Inbox.TryTake();
  }
  PropertyCollection Read(std::int32_t serial, QStringList const& names) {
    // The full name is needed because this method hides the message type Read. The answer must be
    // a ReadR, so requests that end in an error go through Ask.
    return Ask(serial, std::make_shared<Kavrel::Orvo::Read>(1, 2, serial, names))->As<ReadR>()->Values;
  }
  double Number(std::int32_t serial, QString const& name) { return Read(serial, {name}).Get(name)->UnboxDouble(); }

  struct Connection {
    std::unique_ptr<DemoLink> Link;
    PairSocket Socket;
  };

  // The order of these members matters: the units need the settings, and the links need the units
  // and the context. Connections comes last and is therefore destroyed first.
  ManualClock Time;
  FrameLoop Frames{Time};
  FeelingHost Device;
  DemoSettings Demo{Frames, Device};
  TestSettings Test{Frames};
  std::vector<std::unique_ptr<ISimulatedDevice>> Units = MakeSimulatedUnits(Demo, &Test);
  InprocContext Context{Time};
  BlockingQueue Inbox;
  std::map<std::int32_t, Connection> Connections;
};

TEST_F(SimulatedUnitsTest, ReturnTheValuesOfTheSettings) {
  Test.MFollowsS = false;
  Test.SPsdX = 1;
  Test.SPsdY = 2;
  Test.MPsdX = 3;
  Test.MPsdY = 4;
  Test.PSD2Y = 5;
  Test.MInclinometer = 6;
  Demo.InclinometerBaseValue = 10;
  // Without a hit the Psd0 values are lost, while inclination, temperature, threshold and Psd2Y do
  // not depend on it.
  struct {
    std::int32_t Serial;
    QString Name;
    double Expected, ExpectedWithoutHit;
  } const cases[] = {
      {55555, Property::Psd0X, 1, NoValue},
      {55555, Property::Psd0Y, 2, NoValue},
      {66666, Property::Psd0X, 3, NoValue},
      {66666, Property::Psd1X, NoValue, NoValue},
      {77777, Property::Psd0X, NoValue, NoValue},
      {88888, Property::Psd0Y, 4, NoValue},
      {888881, Property::IncXY, 6, 6},
      {121212, Property::Psd2Y, 5, 5},
      {121212, Property::Psd2X, NoValue, NoValue},
      {31415, Property::Psd0X, NoValue, NoValue},
      {31415, Property::Temperature, 27.6, 27.6},
      {33333, Property::Psd0X, NoValue, NoValue},
      {11111, Property::WarningThreshold, 0.3, 0.3},
      {17181, Property::Psd0Y, 0, NoValue},
  };
  for (bool const isHit : {true, false}) {
    Demo.Hit = Test.Hit = isHit;
    for (auto const& [serial, name, expected, expectedWithoutHit] : cases) {
      EXPECT_EQ(PropertyValue(Number(serial, name)), PropertyValue(isHit ? expected : expectedWithoutHit))
          << serial << " " << name.toStdString();
    }
  }
  // S devices differ by their offset, M devices turn the other way; the first noise sample is 0.
  EXPECT_EQ(Number(11111, Property::IncXY), 11);
  // Turned the other way, 10 becomes -10, which is reported as 350.
  EXPECT_EQ(Number(22222, Property::IncXY), 350);
}

TEST_F(SimulatedUnitsTest, DetectorsSeeTheLaserOfTheirPartnerOnTheAxesOfTheirMode) {
  Test.MFollowsS = false;
  Test.SPsdX = Test.SPsdY = Test.MPsdX = 1;
  auto const write = [this](std::int32_t serial, QString const& name, std::int32_t value) {
    return Ask(serial, std::make_shared<Write>(1, 2, serial, PropertyCollection{{name, value}}))->As<WriteR>()->Values;
  };
  write(66666, Property::LaserEnable, 0);
  // 55555 looks at the laser of 66666 and goes blind, while 66666 still sees the laser of 55555.
  EXPECT_TRUE(std::isnan(Number(55555, Property::Psd0Y)));
  EXPECT_EQ(Number(66666, Property::Psd0X), 1);
  // Back on, so that what is missing next can come from the mode alone.
  write(66666, Property::LaserEnable, 1);
  write(55555, Property::Mode, static_cast<std::int32_t>(PsdMode::FastY));
  EXPECT_TRUE(std::isnan(Number(55555, Property::Psd0X)));
  EXPECT_EQ(Number(55555, Property::Psd0Y), 1);
  EXPECT_TRUE(write(77777, Property::Mode, 0).empty());  // such a device has one mode only

  struct ForOneAxis : DemoOrvoHol {
    explicit ForOneAxis(DemoSettings const& settings)
        : DemoOrvoHol({1, UnitType::M, LaserType::PointSingleAxis, DetectorTypes::OrvoFex_M}, settings) {}
  } device(Demo);
  // A detector for one axis reports Y and has no X.
  EXPECT_TRUE(std::isnan(device.PSDX(0)));
  EXPECT_FALSE(std::isnan(device.PSDY(0)));
}

TEST_F(SimulatedUnitsTest, TheBeltDeviceMovesItsSpotsInThreeWays) {
  auto const spots = [this] {
    auto const values = Read(17181, {Property::Psd0Y, Property::Psd1Y, Property::Psd2Y});
    std::vector<double> result;
    for (auto const& [name, value] : values) result.push_back(value.UnboxDouble());
    return result;
  };
  // Each time below lies 2 s after a multiple of ten. The exact comparison holds because the
  // motion starts anew every ten seconds; a sine running on to 12 would differ slightly.
  double const two = std::sin(0.628 * 2);
  Demo.Time = 2;
  // The three times show the three ways: all spots together, the first at rest with the others
  // together, and the first at rest with the others in opposite directions.
  EXPECT_EQ(spots(), (std::vector{two, two, two}));
  Demo.Time = 12;
  EXPECT_EQ(spots(), (std::vector{0.0, two, two}));
  Demo.Time = 52;
  EXPECT_EQ(spots(), (std::vector{0.0, two, -two}));
}

TEST_F(SimulatedUnitsTest, TheVibrationProbeTakesAReadingAtTheNextRead) {
  QString const stamp = "p.Vibrometer.timestamp", take = "p.Vibrometer.takevalue";
  auto const first = Read(31415, {stamp});
  // Year 1 stands for a reading that was never taken.
  EXPECT_EQ(first.Get(stamp)->UnboxDateTime().date().year(), 1);
  Ask(31415, std::make_shared<Write>(1, 2, 31415, PropertyCollection{{take, true}}));
  auto const second = Read(31415, {"p.Vibrometer.rpm", stamp});
  // The stamp comes from the system's clock and not from the manual one, hence the margin of a
  // minute.
  EXPECT_GT(second.Get(stamp)->UnboxDateTime(), QDateTime::currentDateTime().addSecs(-60));
  // One request gives one reading; a further read returns the same one.
  EXPECT_EQ(Read(31415, {stamp}).Get(stamp)->UnboxDateTime(), second.Get(stamp)->UnboxDateTime());
}

TEST_F(SimulatedUnitsTest, AnInvalidRequestGetsAnError) {
  // The request reaches the link of 11111 but names unit 4, and the error text repeats that
  // number.
  auto const wrongUnit = Ask(11111, std::make_shared<Write>(1, 2, 4));
  ASSERT_TRUE(wrongUnit->As<Error>());
  EXPECT_EQ(wrongUnit->As<Error>()->Text, "Link::WriteResponse 4");
  PropertyCollection const unreadable{{"p.Vibrometer.takevalue", QByteArray("x")}};
  EXPECT_TRUE(Ask(31415, std::make_shared<Write>(1, 3, 31415, unreadable))->As<Error>());
  // An unknown name is no error: the answer just leaves it out.
  EXPECT_TRUE(Read(31415, {"nothing"}).empty());
}

TEST_F(SimulatedUnitsTest, ADetectorAnswersAfterItsMeasuringTime) {
  auto const& [link, socket] = Connections.at(11111);
  socket.Send(std::make_shared<Kavrel::Orvo::Read>(1, 2, 11111, QStringList{Property::Psd0X}));
  link->HandleWaiting();
  // Just short of the 0.05 s, so the answer must still be held back.
  Time.Advance(0.049);
  link->HandleWaiting();
  EXPECT_FALSE(Inbox.TryTake());
  Time.Advance(0.001);
  link->HandleWaiting();
  EXPECT_TRUE(Inbox.TryTake());
}

TEST_F(SimulatedUnitsTest, SettingsFollowTimeAndAcceleration) {
  Device.X = 0.5f;
  Advance(2);
  EXPECT_FLOAT_EQ(Demo.Time, 2);
  EXPECT_FLOAT_EQ(Demo.InclinometerBaseValue, 70);
  Device.X = 0.1f;
  Advance(1);
  // An acceleration of 0.1 is too small to turn the base value, which stays where 0.5 brought it.
  EXPECT_FLOAT_EQ(Demo.InclinometerBaseValue, 70);

  Test.SInclinometer = 10;
  Advance(1);
  EXPECT_EQ(Test.MInclinometer, 10);
  Test.MFollowsS = false;
  Test.AutoHit = true;
  // The limit itself is already a miss: 14.9 hits, 15 does not.
  for (auto const& [angle, isHit] : {std::pair(14.9, true), std::pair(15.0, false)}) {
    Test.MInclinometer = angle;
    Advance(1);
    EXPECT_EQ(Test.Hit, isHit);
  }
  Test.RPM = 2;
  Advance(26);
  // The angle follows from the whole time and not from the last angle: 2 turns a minute are 12
  // degrees a second, the steps above add up to 32 s, and 384 - 360 = 24.
  EXPECT_DOUBLE_EQ(Test.MInclinometer, 24);
}

}  // namespace
