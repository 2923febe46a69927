/*
 * Checks how the age of the last reading decides whether a device counts as fresh, as possibly
 * moved, or as ready to measure. Tests feed list and read replies straight into a device manager
 * and let time pass in frames, because the state of a device changes both when an answer arrives
 * and when none does. The limits depend on the rhythm of earlier readings, so a test first sends a
 * series and then waits. The later tests turn to readiness, which also needs a connection and the
 * beams or angles that the kind of device measures.
 */
#include <gmock/gmock.h>

#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/services/detectors/DeviceUtils.h"
#include "devices/services/devices/Readiness.h"
#include "devices/services/functions/Inclinometer.h"
#include "devices/services/tests/DeviceManagerFixture.h"

namespace Kavrel::Orvo {
namespace {

// Devices that send readings, each at its own interval.
class ReadingAgeTest : public DeviceManagerFixture {
 protected:
  // Only the first two slots get a device here. Tests of the belt device and the level connect and
  // select their own, and must do so before they call Device(2) or Device(3).
  ReadingAgeTest() {
    Detectors.Configure(DevicePriority::None, {{"S", {DetectorTypes::OrvoHol_S}},
                                               {"M", {DetectorTypes::OrvoHol_M}},
                                               {"Belt", {DetectorTypes::Orvo_Pulvo}},
                                               {"Level", {DetectorTypes::OrvoNuv}}});
    Connect(1, UnitType::S, DetectorTypes::OrvoHol_S);
    Connect(2, UnitType::M, DetectorTypes::OrvoHol_M);
    Detectors.Slots()[0]->Select(1);
    Detectors.Slots()[1]->Select(2);
  }
  // A change of state takes the same way as a first connection, through a list reply, so calling
  // this again for a known serial number updates that device.
  void Connect(std::int32_t serialNumber, UnitType type, DetectorTypes model,
               DetectorState state = DetectorState::Connected) {
    ListR reply(0, 0);
    reply.Resources = {{serialNumber,
                        {{Property::Type, type},
                         {Property::EMTY, static_cast<std::int32_t>(model)},
                         {Property::LaserType, LaserType::PointDualAxis},
                         {Property::ConnectionState, static_cast<std::int32_t>(state)}}}};
    Detectors.HandleListR(reply);
  }
  IDevice& Device(std::size_t slot) { return *Detectors.Slots()[slot]->Selected(); }
  void Answer(std::int32_t serialNumber, PropertyCollection const& values) {
    ReadR reply(0, 0);
    reply.Target = serialNumber;
    reply.Values = values;
    Detectors.HandleReadR(reply);
  }
  // Moves in steps of 1/60 s, so that no frame is late; a single large step would be taken for a
  // busy main thread. Part of a frame is rounded up: 0.07 s is 4.2 frames and becomes 5. A
  // negative time does nothing.
  void Wait(double seconds) {
    for (int frame = 0; frame < seconds * 60; ++frame) {
      Time.Advance(1.0 / 60);
      Frames.Step();
    }
  }

  UnitAndResolutionHandler Units;
  // Declared after Units, which its factory uses for the devices it creates.
  DeviceManager Detectors{Proxy, Configuration, Unit, [this](Resource const& resource) {
                            return DeviceUtils::CreateDevice(resource, Proxy, Units);
                          }};
};

TEST_F(ReadingAgeTest, AReadingBecomesOldAndTheDeviceMayHaveMovedLater) {
  EXPECT_FALSE(Device(0).HasFreshReading());
  struct Case {
    double Interval, Fresh, Old, Pausing, Moved;
  };
  // The waits add up from the last reading. At an interval of 0.1 s it is fresh after 0.4 s, old
  // after 0.6 s, and the device may have moved after 2.1 s but not after 1.9 s. At 0.8 s the same
  // steps fall at 2.2, 2.6, 3.3 and 3.1 s.
  for (auto const [interval, fresh, old, pausing, moved] :
       {Case{0.1, 0.4, 0.2, 1.3, 0.2}, Case{0.8, 2.2, 0.4, 0.5, 0.2}}) {
    // Several readings in a row let the device adapt its limits to the interval, also when the
    // second case follows the first.
    for (int reading = 0; reading < 8; ++reading) {
      Wait(interval);
      Answer(1, {{Property::Psd0Y, 1.5}});
      Answer(2, {{Property::Temperature, 20.0}});
    }
    EXPECT_TRUE(Device(0).HasFreshReading());
    EXPECT_FALSE(Device(1).HasFreshReading()) << "a temperature is no reading";
    auto const number = Device(0).ReadingNumber();
    int updates = 0;
    Subscription const updated = Detectors.DeviceUpdated.Subscribe([&](IDevice&) { ++updates; });
    Wait(fresh);
    EXPECT_TRUE(Device(0).HasFreshReading()) << interval;
    Wait(old);
    EXPECT_FALSE(Device(0).HasFreshReading()) << interval;
    // Growing old is announced once, and the possible movement once more below, though no answer
    // arrives in between.
    EXPECT_EQ(updates, 1);
    Wait(pausing);
    EXPECT_FALSE(Device(0).MayHaveMoved()) << interval;
    Wait(moved);
    EXPECT_TRUE(Device(0).MayHaveMoved()) << interval;
    EXPECT_EQ(updates, 2);
    // Only a new reading changes the number, not the age of the last one.
    EXPECT_EQ(Device(0).ReadingNumber(), number);
  }
}

TEST_F(ReadingAgeTest, ADeviceWhoseReadingsComeInPacketsIsFreshBetweenThem) {
  // Sends the readings one interval apart, then stays silent for the rest of the given seconds.
  auto const send = [this](double seconds, int readings, double interval) {
    for (int reading = 0; reading < readings; ++reading) {
      Answer(1, {{Property::Psd0Y, 1.5}});
      Wait(interval);
    }
    Wait(seconds - readings * interval);
  };
  // A slow display unit takes them one by one.
  for (double const interval : {1.0 / 60, 0.07}) {
    // At 1/60 s the three readings take 0.05 s and the silence lasts 1.25 s, yet the last reading
    // is still fresh at its end, as this gap is the usual one.
    for (int packet = 0; packet < 8; ++packet) send(1.3, 3, interval);
    EXPECT_TRUE(Device(0).HasFreshReading()) << interval;
    Wait(3);
    EXPECT_FALSE(Device(0).MayHaveMoved()) << interval;
    Wait(1.5);
    EXPECT_TRUE(Device(0).MayHaveMoved()) << interval;
  }

  // One that only pauses now and then is old soon.
  for (double const interval : {1.0 / 60, 0.05}) {
    // Here 2.2 s of steady readings, 44 of them at 0.05 s, come before 0.8 s of silence. The pause
    // is shorter than between packets, but the many short intervals outweigh it.
    for (int pause = 0; pause < 8; ++pause) send(3, std::lround(2.2 / interval), interval);
    EXPECT_FALSE(Device(0).HasFreshReading()) << interval;
  }
}

TEST_F(ReadingAgeTest, ALostDeviceHasNoFreshReadingUntilItMeasuresAgain) {
  Answer(1, {{Property::Psd0Y, 1.5}});
  Connect(1, UnitType::S, DetectorTypes::OrvoHol_S, DetectorState::Offline);
  // No time has passed, so it is the lost connection and not the age that ends the freshness.
  // Connecting again does not bring the old reading back.
  EXPECT_FALSE(Device(0).HasFreshReading());
  Connect(1, UnitType::S, DetectorTypes::OrvoHol_S);
  Answer(1, {{Property::Temperature, 20.0}});
  EXPECT_FALSE(Device(0).HasFreshReading());
  Answer(1, {{Property::Psd0Y, 1.5}});
  EXPECT_TRUE(Device(0).HasFreshReading());
}

// All answers wait while the main thread is busy, or while the display unit sleeps.
TEST_F(ReadingAgeTest, AfterALateFrameReadingsAreOldForAWhile) {
  Answer(1, {{Property::Psd0Y, 1.5}});
  for (bool const sleeps : {false, true}) {
    if (sleeps)
      Detectors.FrameTimes.TimeAsleep = [] { return SecondsAsleep() + 3; };
    else
      Time.Advance(3);
    Time.Advance(1.0 / 60);
    Frames.Step();
    for (double time = 0; time < 0.25; time += 0.05) {
      Answer(1, {{Property::Psd0Y, 1.5}});
      // These answers may have waited since before the gap, so for about a quarter of a second
      // they do not count as fresh.
      EXPECT_FALSE(Device(0).HasFreshReading()) << time;
      Wait(0.05);
    }
    EXPECT_FALSE(Device(0).MayHaveMoved());
    Wait(0.1);
    Answer(1, {{Property::Psd0Y, 1.5}});
    EXPECT_TRUE(Device(0).HasFreshReading());
  }
}

TEST_F(ReadingAgeTest, ReadinessIsWhatADetectorLacksForItsNextReading) {
  constexpr double missed = 1e6;
  auto const now = [this] { return ReadinessOf(&Device(0)); };
  auto const connect = [this](DetectorState state) { Connect(1, UnitType::S, DetectorTypes::OrvoHol_S, state); };
  EXPECT_EQ(ReadinessOf(nullptr), Readiness::NoDevice);
  // The second round starts with a device that was ready, and so shows that going offline discards
  // its readings.
  for (int connection = 0; connection < 2; ++connection) {
    connect(DetectorState::Offline);
    EXPECT_EQ(now(), Readiness::Offline);
    for (auto const state : {DetectorState::Available, DetectorState::Connecting, DetectorState::Connected}) {
      connect(state);
      // Even a connected device stays here until its first reading, and a temperature is none.
      EXPECT_EQ(now(), Readiness::Connecting);
    }
    Answer(1, {{Property::Temperature, 20.0}});
    EXPECT_EQ(now(), Readiness::Connecting);
    Answer(1, {{Property::Psd0X, missed}, {Property::Psd0Y, 1.5}});
    EXPECT_EQ(now(), Readiness::NoBeam);
    // As in a sweep of a detector that then reads one axis only.
    dynamic_cast<Detector&>(Device(0)).SetLaserType(LaserType::PointSingleAxis);
    // Ready without a new answer: the missed beam was on the X axis, which a single axis laser
    // does not need.
    EXPECT_EQ(now(), Readiness::Ready);
    dynamic_cast<Detector&>(Device(0)).SetLaserType(LaserType::PointDualAxis);
    Wait(1);
    EXPECT_EQ(now(), Readiness::Silent);
    Answer(1, {{Property::Psd0X, 0.5}, {Property::Psd0Y, 1.5}});
    EXPECT_EQ(now(), Readiness::Ready);
  }
}

TEST_F(ReadingAgeTest, ABeltDeviceNeedsThreeBeams) {
  Connect(3, UnitType::Pulvo, DetectorTypes::Orvo_Pulvo);
  Detectors.Slots()[2]->Select(3);
  Answer(3, {{Property::Psd0Y, 1.0}, {Property::Psd1Y, 1.0}, {Property::Psd2Y, 1e6}});
  EXPECT_EQ(ReadinessOf(&Device(2)), Readiness::NoBeam);
  // Only the third beam is sent; the other two values are kept from the answer before.
  Answer(3, {{Property::Psd2Y, 1.0}});
  EXPECT_EQ(ReadinessOf(&Device(2)), Readiness::Ready);
}

// It answers before the list of devices says that it is connected, and sends only what has changed.
TEST_F(ReadingAgeTest, ALevelIsReadyWhenItsAnglesHaveArrived) {
  auto const connect = [this](DetectorState state) { Connect(4, UnitType::Level, DetectorTypes::OrvoNuv, state); };
  // Each reply repeats the configuration, so the cases differ only in the data: a temperature, an
  // angle or nothing.
  auto const answer = [this](std::vector<FunctionDataUpdate> data) {
    FunctionReadResponse reply(0, 0);
    reply.Target = 4;
    reply.Configuration = {{Node::Id,
                            {{Node::Property::Functions, {{Setting::List, QByteArray(1, static_cast<char>(Tilt::Id))}}},
                             {Node::Property::State}}},
                           {Tilt::Id, {{Tilt::Property::TiltX, {{Setting::Max, 0.002}}}}}};
    reply.Data = std::move(data);
    Detectors.HandleReadR(reply);
    return ReadinessOf(&Device(3));
  };
  std::vector<FunctionDataUpdate> const warm{{Tilt::Id, {{Tilt::Property::Temperature, 20.0}}}},
      lying{{Tilt::Id, {{Tilt::Property::TiltX, 0.001}}}};
  connect(DetectorState::Available);
  Detectors.Slots()[3]->Select(4);
  for (bool const isEarly : {true, false}) {
    EXPECT_EQ(answer(isEarly ? lying : warm), Readiness::Connecting);
    connect(DetectorState::Connected);
    // In the early round the angle is already known, but it takes one more answer after the
    // connection to make the level ready, even an empty one.
    EXPECT_EQ(ReadinessOf(&Device(3)), Readiness::Connecting);
    if (!isEarly) {
      EXPECT_EQ(answer({}), Readiness::Connecting);
      EXPECT_EQ(answer(lying), Readiness::Ready);
    }
    EXPECT_EQ(answer({}), Readiness::Ready);
    // Has to forget the angle, or the empty answer in the second round would already make the
    // level ready.
    connect(DetectorState::Offline);
    connect(DetectorState::Available);
  }
}

}  // namespace
}  // namespace Kavrel::Orvo
