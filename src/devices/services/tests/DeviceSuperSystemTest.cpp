#include "devices/services/devices/DeviceSuperSystem.h"

#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/services/detectors/DeviceUtils.h"
#include "devices/services/functions/Battery.h"
#include "devices/services/tests/DeviceManagerFixture.h"

using namespace Kavrel::Orvo;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class DeviceSuperSystemTest : public DeviceManagerFixture {
 protected:
  DeviceSuperSystemTest() {
    Manager.Configure(DevicePriority::None, {{"A", {DetectorTypes::OrvoHol_S}}, {"B", {DetectorTypes::OrvoHol_M}}});
    List(1, DetectorTypes::OrvoHol_S);
    List(2, DetectorTypes::OrvoHol_M);
  }

  // The requests that are sent by then: "list", or the serial number of the device that is read.
  std::vector<std::string> Wait(double seconds) {
    Time.Advance(seconds);
    Frames.Step();
    return TakeSent();
  }
  std::vector<std::string> TakeSent() {
    std::vector<std::string> requests;
    for (auto const& message : Proxy.Sent) {
      auto const* const read = message->As<Read>();
      requests.push_back(read ? std::to_string(read->Target) : "list");
      if (read) LastRead = message;
    }
    Proxy.Sent.clear();
    return requests;
  }
  void Answer(Message const& request, double battery) {
    auto const reply = std::make_shared<ReadR>(request.Id, request.SequenceNumber);
    reply->Target = request.As<Read>()->Target;
    reply->Values = {{Property::BatteryPercentage, battery}};
    Proxy.Receive(reply);
  }
  double Battery() {
    return dynamic_cast<Detector*>(Slot(0).Selected())->GetProperties().Get(Property::BatteryPercentage)->UnboxDouble();
  }

  DeviceSuperSystem System{Manager, Proxy};
  MessagePtr LastRead;
};

TEST_F(DeviceSuperSystemTest, ListsAllDevicesAndReadsTheSelectedOnes) {
  Slot(0).Select(1);
  EXPECT_THAT(Wait(1), IsEmpty());
  System.Setup();
  EXPECT_THAT(Wait(0), ElementsAre("list"));
  EXPECT_THAT(Wait(0.9), IsEmpty());
  EXPECT_THAT(Wait(0.1), ElementsAre("list"));
  System.StartMeasuring();
  EXPECT_THAT(Wait(0), ElementsAre("list", "1"));
  Slot(1).Select(2);
  EXPECT_THAT(Wait(0), ElementsAre("2"));
  EXPECT_THAT(Wait(0.5), ElementsAre("1", "2"));
  Slot(0).ClearSelected();
  EXPECT_THAT(Wait(0.5), ElementsAre("list", "2"));
  System.StopMeasuring();
  EXPECT_THAT(Wait(0.5), ElementsAre("list"));
  System.Start(DeviceSuperSystem::SchedulerMode::Read);
  EXPECT_THAT(Wait(0.5), ElementsAre("2"));
  EXPECT_THAT(Wait(0.5), ElementsAre("2"));
  System.Destroy();
  EXPECT_THAT(Wait(1), IsEmpty());
}

TEST_F(DeviceSuperSystemTest, ReadsADeviceAsFastAsItAnswers) {
  Slot(0).Select(1);
  System.StartMeasuring();
  Wait(0);
  Answer(*LastRead, 90);
  EXPECT_THAT(TakeSent(), ElementsAre("1"));
  auto const late = LastRead;
  EXPECT_THAT(Wait(0.5), ElementsAre("1"));
  // Its values are used, but the repeated read is still not answered.
  Answer(*late, 80);
  EXPECT_EQ(Battery(), 80);
  EXPECT_THAT(TakeSent(), IsEmpty());
  Answer(*late, 70);  // answered already
  EXPECT_EQ(Battery(), 80);
  Answer(*LastRead, 60);
  EXPECT_EQ(Battery(), 60);
  EXPECT_THAT(TakeSent(), ElementsAre("1"));
  System.StopMeasuring();
  Answer(*LastRead, 50);
  EXPECT_THAT(TakeSent(), IsEmpty());
}

// It sends less often than it is read.
TEST_F(DeviceSuperSystemTest, AValueThatAnswersSeveralReadsIsOneReading) {
  Slot(0).Select(1);
  System.StartMeasuring();
  std::vector<MessagePtr> reads;
  for (double const wait : {0.0, 0.5, 0.5}) {
    Wait(wait);
    reads.push_back(LastRead);
  }
  int readings = 0;
  Subscription const updates = Manager.DeviceUpdated.Subscribe([&](IDevice&) { ++readings; });
  for (auto const& read : reads) Answer(*read, 90);
  EXPECT_EQ(readings, 1);
  EXPECT_THAT(Wait(0.01), ElementsAre("1"));
  Answer(*LastRead, 90);  // the next one may be the same
  EXPECT_EQ(readings, 2);

  // So may all readings of a machine that stands still, also when each comes late.
  auto const late = (TakeSent(), LastRead);
  Wait(0.5);
  Answer(*late, 90);
  Wait(0.3);
  Answer(*LastRead, 90);
  EXPECT_EQ(readings, 4);
}

// It reports only changes, so each answer counts.
TEST_F(DeviceSuperSystemTest, AnswersOfALevelThatWaitedAreAllUsed) {
  UnitAndResolutionHandler const units;
  DeviceManager manager(Proxy, Configuration, Unit,
                        [&](Resource const& resource) { return DeviceUtils::CreateDevice(resource, Proxy, units); });
  DeviceSuperSystem system(manager, Proxy);
  manager.Configure(DevicePriority::None, {{"Level", {DetectorTypes::OrvoNuv}}});
  ListR list(0, 0);
  list.Resources = {{7,
                     {{Property::Type, UnitType::Level},
                      {Property::EMTY, static_cast<std::int32_t>(DetectorTypes::OrvoNuv)},
                      {Property::ConnectionState, static_cast<std::int32_t>(DetectorState::Connected)}}}};
  manager.HandleListR(list);
  manager.Slots().front()->Select(7);
  system.StartMeasuring();
  auto const answer = [&](Message const& read, int charge) {
    auto const response = std::make_shared<FunctionReadResponse>(read.Id, read.SequenceNumber);
    response->Target = 7;
    response->Configuration = {
        {DeviceFunction::Node, {{Node::Property::Functions, {{Setting::List, QByteArray("\x00\x03", 2)}}}}},
        {DeviceFunction::Battery, {}}};
    response->Data = {{DeviceFunction::Battery, {{Battery::Property::StateOfCharge, charge}}}};
    Proxy.Receive(response);
  };
  Wait(0);
  auto const first = LastRead;
  EXPECT_TRUE(first->As<FunctionRead>()->IsFirst);
  Wait(0.6);
  answer(*first, 50);
  answer(*LastRead, 40);
  EXPECT_EQ(dynamic_cast<Detector&>(*manager.Slots().front()->Selected()).BatteryPercentage(), 40);
  EXPECT_FALSE((TakeSent(), LastRead)->As<FunctionRead>()->IsFirst);
}

// A device may need seconds to answer the other read.
TEST_F(DeviceSuperSystemTest, ReadsBatteryAndVersionApartFromTheValues) {
  Slot(0).Select(1);
  System.StartMeasuring();
  EXPECT_THAT(Wait(0), ElementsAre("list", "1"));
  auto const connect = [this] {
    List(1, DetectorTypes::OrvoHol_S, DetectorState::Connected);
    EXPECT_THAT(Wait(0.1), ElementsAre("1"));
    EXPECT_TRUE(LastRead->As<Read>()->Properties.contains(Property::BatteryPercentage));
  };
  connect();
  auto const state = LastRead;
  EXPECT_THAT(Wait(0.4), ElementsAre("1"));
  EXPECT_EQ(LastRead->As<Read>()->Properties, QStringList({Property::Psd0X, Property::Psd0Y, Property::IncXY}));
  Answer(*state, 40);
  EXPECT_EQ(Battery(), 40);
  EXPECT_THAT(TakeSent(), IsEmpty());
  EXPECT_THAT(Wait(2.7), ElementsAre("list", "1", "1"));
  List(1, DetectorTypes::OrvoHol_S, DetectorState::Offline);
  Wait(0);
  connect();
}

TEST_F(DeviceSuperSystemTest, ReadsThePropertiesOfEachTypeOfDevice) {
  UnitAndResolutionHandler const units;
  DeviceManager manager(Proxy, Configuration, Unit,
                        [&](Resource const& resource) { return DeviceUtils::CreateDevice(resource, Proxy, units); });
  DeviceSuperSystem system(manager, Proxy);
  system.StartMeasuring();
  auto const names = [&](UnitType type) {
    manager.Configure(DevicePriority::None, {{"A", {DetectorTypes::OrvoNim}}});
    ListR reply(0, 0);
    reply.Resources = {{static_cast<std::int32_t>(type),
                        {{Property::Type, type},
                         {Property::LaserType, LaserType::PointDualAxis},
                         {Property::EMTY, static_cast<std::int32_t>(DetectorTypes::OrvoNim)},
                         {Property::ConnectionState, static_cast<std::int32_t>(DetectorState::Available)}}}};
    manager.HandleListR(reply);
    manager.Slots().front()->Select(static_cast<std::int32_t>(type));
    Wait(0);
    return LastRead->As<Read>()->Properties;
  };
  EXPECT_EQ(names(UnitType::D), QStringList({"psd0.H.value", "psd0.V.value", "inc.XY"}));
  EXPECT_EQ(names(UnitType::Pulvo), QStringList({"psd0.V.value", "psd1.V.value", "psd2.V.value", "inc.XY"}));
  EXPECT_EQ(names(UnitType::Vib).last(), "p.Vibrometer.timestamp");
  EXPECT_THAT(names(UnitType::Laser), IsEmpty());
  auto const& functions = LastRead->As<FunctionRead>()->FunctionProperties;
  ASSERT_EQ(functions.size(), 3u);
  EXPECT_THAT(functions[1].Properties, ElementsAre(3, 4, 2));
}

TEST_F(DeviceSuperSystemTest, TheNextProgramTakesOverALasersCharge) {
  UnitAndResolutionHandler const units;
  DeviceManager manager(Proxy, Configuration, Unit,
                        [&](Resource const& resource) { return DeviceUtils::CreateDevice(resource, Proxy, units); });
  ListR list(0, 0);
  list.Resources = {{7,
                     {{Property::Type, UnitType::Laser},
                      {Property::EMTY, static_cast<std::int32_t>(DetectorTypes::OrvoKem)},
                      {Property::ConnectionState, static_cast<std::int32_t>(DetectorState::Connected)}}}};
  manager.HandleListR(list);

  FunctionReadResponse response(0, 0);
  response.Target = 7;
  response.Configuration = {
      {DeviceFunction::Node, {{Node::Property::Functions, {{Setting::List, QByteArray("\x00\x03", 2)}}}}},
      {DeviceFunction::Battery, {}}};
  response.Data = {{DeviceFunction::Battery, {{Battery::Property::StateOfCharge, 50}}}};
  for (int program = 0; program < 3; ++program) {
    manager.Configure(DevicePriority::None, {{"Laser", {DetectorTypes::OrvoKem}}});
    manager.Slots().front()->Select(7);
    auto const* const laser = dynamic_cast<Detector*>(manager.HandleReadR(response));
    ASSERT_TRUE(laser && laser->IsConfigured());
    EXPECT_EQ(laser->BatteryPercentage(), 50);
    response.Data.clear();  // the device reports only changes
  }
}

}  // namespace
