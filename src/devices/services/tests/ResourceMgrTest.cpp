/*
 * Checks how the resource manager connects devices on demand, forwards requests, drops devices
 * that nobody polls and remembers those that were connected. The manager runs no thread here: each
 * helper puts a message into a queue or moves the clock and then lets the manager handle what
 * waits, so results can be taken at once. Requests come from the application's socket and their
 * answers arrive in FromManager, while ToBuses holds what the bus manager would receive. A test
 * that takes a message from ToBuses also has to send its answer, with the same id and sequence
 * number.
 */
#include "devices/services/resources/ResourceMgr.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "devices/bus/messages/PropertyNames.h"

using namespace Kavrel::Orvo;

namespace {

constexpr std::int32_t Unit = 11;
constexpr std::int32_t Interface = 0xBABE;

// The test plays both sides: the application and the bus manager.
class ResourceMgrTest : public testing::Test {
 protected:
  ResourceMgrTest() { Start(); }

  // Also serves as a restart within a test: the configuration stays, everything the manager held
  // in memory is gone. The reset comes first, as otherwise the new manager would be built while
  // the old one still exists.
  void Start() {
    Manager.reset();
    Manager = std::make_unique<ResourceMgr>(Context, Configuration);
    Application = Context.Connect(InprocConfig::ResourceManager, FromManager);
  }

  void Advance(double seconds) {
    Time.Advance(seconds);
    Manager->HandleWaiting();
  }

  void Discover(PropertyCollection properties = {{Property::Path, "here"}}, std::int32_t busInterface = Interface) {
    auto discovered = std::make_shared<PeripheralDiscoveredEvt>(busInterface, 0);
    discovered->Resource = {Unit, std::move(properties)};
    Buses.Send(std::move(discovered));
    Manager->HandleWaiting();
  }

  void Ask(MessagePtr request) {
    Application.Send(std::move(request));
    Manager->HandleWaiting();
  }
  void Read(std::int32_t number) {
    Ask(std::make_shared<Kavrel::Orvo::Read>(1, number, Unit, QStringList{Property::Psd0X}));
  }

  void Reply(std::shared_ptr<Message> answer) {
    Buses.Send(std::move(answer));
    Manager->HandleWaiting();
  }
  // The id and sequence number are those of the connect request, so a test can answer an older
  // request after a newer one.
  void Connected(Message const& connect) {
    auto reply = std::make_shared<ConnectR>(connect.Id, connect.SequenceNumber);
    reply->Resource.SerialNumber = Unit;
    Reply(std::move(reply));
  }
  // Discovery alone connects nothing; it is the read that makes the manager send the connect
  // request taken here.
  void ConnectUnit() {
    Discover();
    Read(1);
    Connected(*ToBuses.TryTake());
  }

  // Takes the next message from the manager as the list, so earlier answers must have been taken
  // before. It looks at the first device only.
  ResourceState State() {
    Ask(std::make_shared<List>(1, 99));
    auto const reply = FromManager.TryTake();
    auto const& unit = reply->As<ListR>()->Resources.at(0);
    return static_cast<ResourceState>(unit.TryGetValue(Property::ConnectionState)->UnboxInt());
  }

  QTemporaryDir Folder;
  ConfigManager Configuration{Folder.path()};
  ManualClock Time;
  InprocContext Context{Time};
  BlockingQueue FromManager, ToBuses;
  PairSocket Buses = Context.Bind(InprocConfig::BusManager, ToBuses);
  std::unique_ptr<ResourceMgr> Manager;
  PairSocket Application;
};

TEST_F(ResourceMgrTest, ConnectsADeviceOnTheFirstRequestThenForwardsRequests) {
  Discover();
  EXPECT_EQ(State(), ResourceState::Available);

  Read(1);
  auto const message = ToBuses.TryTake();
  auto const* connect = message->As<Connect>();
  ASSERT_TRUE(connect);
  EXPECT_EQ(connect->Target, Unit);
  EXPECT_EQ(connect->Path, "here");
  EXPECT_EQ(connect->InterfaceId, Interface);
  Read(2);
  // A connection is already being made, so the second read starts no other one.
  EXPECT_FALSE(ToBuses.TryTake());
  Connected(*connect);
  // Reads sent before the connection are dropped without an answer; a poller simply asks again.
  EXPECT_FALSE(FromManager.TryTake());

  Read(3);
  auto const forwarded = ToBuses.TryTake();
  ASSERT_TRUE(forwarded->As<Kavrel::Orvo::Read>());
  // The manager sends requests on under its own id and puts the application's id and number, 1 and
  // 3, back into the answer. It also adds the connection state to the values.
  EXPECT_EQ(forwarded->Id, ResourceMgr::AppID);
  auto values = std::make_shared<ReadR>(forwarded->Id, forwarded->SequenceNumber);
  values->Values.Set(Property::Psd0X, 1.25);
  Reply(values);
  auto const answer = FromManager.TryTake();
  EXPECT_EQ(std::pair(answer->Id, answer->SequenceNumber), std::pair(1, 3));
  EXPECT_EQ(answer->As<ReadR>()->Values, (PropertyCollection{{Property::Psd0X, 1.25}, {Property::ConnectionState, 3}}));
}

TEST_F(ResourceMgrTest, DisconnectsADeviceThatIsNotPolled) {
  ConnectUnit();
  Advance(4);
  Read(2);
  ToBuses.TryTake();
  Advance(4);
  EXPECT_EQ(State(), ResourceState::Connected);
  // The last read was at 4 s, so at 8 s the device was still in use. Now, at 13 s, it has not been
  // polled for 9 s.
  Advance(5);
  auto const disconnect = ToBuses.TryTake();
  ASSERT_TRUE(disconnect && disconnect->As<Disconnect>());
  EXPECT_EQ(disconnect->As<Disconnect>()->Path, "here");
  Reply(std::make_shared<DisconnectR>(disconnect->Id, disconnect->SequenceNumber));
  EXPECT_EQ(State(), ResourceState::Discovered);
}

TEST_F(ResourceMgrTest, DisconnectsADeviceThatIsConnectedAfterPollingEnded) {
  Discover();
  Read(1);
  auto const connect = ToBuses.TryTake();
  // The connect request is still open when polling has been over for too long, so a disconnect
  // goes out although nothing is connected yet.
  Advance(5.5);
  auto const disconnect = ToBuses.TryTake();
  ASSERT_TRUE(disconnect->As<Disconnect>());
  Reply(std::make_shared<Error>(*disconnect, ErrorCode::ResourceUnavailable, ""));
  // The connection is made after all, after the disconnect has failed. Without a second disconnect
  // the device would stay connected with nobody using it.
  Connected(*connect);
  Advance(5.5);
  auto const second = ToBuses.TryTake();
  EXPECT_TRUE(second && second->As<Disconnect>());
}

TEST_F(ResourceMgrTest, NeverDisconnectsSimulatedDevices) {
  Discover({{Property::Path, "here"}, {Property::IsDemoDetector, true}});
  Read(1);
  Connected(*ToBuses.TryTake());
  Advance(60);
  EXPECT_EQ(State(), ResourceState::Connected);
}

TEST_F(ResourceMgrTest, ADeviceThatStopsAdvertisingIsNoLongerAvailable) {
  Discover();
  Advance(5);
  EXPECT_EQ(State(), ResourceState::Available);
  // Ten seconds since the last advertisement, where five were still short enough.
  Advance(5);
  EXPECT_EQ(State(), ResourceState::Discovered);
  Read(1);
  Discover();
  EXPECT_EQ(State(), ResourceState::Available);
  // The device was out of reach at the time of the request, so there is nothing to disconnect.
  Advance(5.5);
  EXPECT_EQ(State(), ResourceState::Available);
}

TEST_F(ResourceMgrTest, FailsOpenRequestsWhenTheDeviceIsLost) {
  ConnectUnit();
  Read(7);
  // Read 7 was forwarded and can no longer be answered by the device, so the manager answers it
  // with an error.
  Reply(std::make_shared<DisconnectedEvt>(0, 0, Unit));
  auto const answer = FromManager.TryTake();
  ASSERT_TRUE(answer && answer->As<Error>());
  EXPECT_EQ(answer->SequenceNumber, 7);
  EXPECT_EQ(State(), ResourceState::Discovered);
}

TEST_F(ResourceMgrTest, ConnectsAgainAfterAFailureWhenTheDeviceAdvertises) {
  Discover();
  Read(1);
  Reply(std::make_shared<Error>(*ToBuses.TryTake(), ErrorCode::Busy, "busy"));
  EXPECT_EQ(State(), ResourceState::Discovered);
  // The application is not told of the failed connection; it sees it in the state.
  EXPECT_FALSE(FromManager.TryTake());
  // A new try needs a short pause, a new advertisement and another request.
  Advance(0.3);
  Discover();
  Read(2);
  EXPECT_TRUE(ToBuses.TryTake()->As<Connect>());
}

// Each attempt asks the user or the device again.
TEST_F(ResourceMgrTest, ADeviceThatRefusesPairingIsTriedLessAndLess) {
  std::vector<double> attempts;
  // 2400 steps of 0.025 s. A request comes in each step, so only the manager's growing pauses keep
  // the attempts down to eight, with more than 10 s between the last two.
  for (int step = 0; step < 2400; ++step) {  // a minute, with 40 advertisements a second
    Discover();
    Read(step);
    if (auto const connect = ToBuses.TryTake()) {
      attempts.push_back(Time.Seconds());
      Reply(std::make_shared<Error>(*connect, ErrorCode::PairingRefused, ""));
      EXPECT_EQ(State(), ResourceState::PairingRefused);
    }
    Advance(0.025);
  }
  EXPECT_EQ(attempts.size(), 8u);
  EXPECT_GT(attempts.back() - attempts[6], 10);

  // The refusals do not block the device for good: after another 30 s it is tried again and can
  // connect.
  Advance(30);
  Discover();
  Read(1);
  Connected(*ToBuses.TryTake());
  EXPECT_EQ(State(), ResourceState::Connected);
}

TEST_F(ResourceMgrTest, AWriteToADeviceThatIsNotConnectedIsAnswered) {
  Discover();
  // The first device is known but not connected, the second was never discovered. Unlike a read, a
  // write is answered with an error in both cases, so the sender does not take it for done.
  for (std::int32_t const unit : {Unit, Unit + 1}) {
    Ask(std::make_shared<Write>(1, 5, unit, PropertyCollection{{Property::LaserEnable, 0}}));
    auto const answer = FromManager.TryTake();
    ASSERT_TRUE(answer && answer->As<Error>());
    EXPECT_EQ(answer->SequenceNumber, 5);
  }
  // The write to the known device was refused but still started a connection.
  EXPECT_TRUE(ToBuses.TryTake()->As<Connect>());
}

TEST_F(ResourceMgrTest, AFailedSecondConnectDoesNotHideAConnectedDevice) {
  Discover();
  Read(1);
  auto const first = ToBuses.TryTake();
  // The loss is reported while the first connect request is open, so the next read sends a second
  // one. Then the first succeeds and the second fails, and that failure must not overwrite the
  // connected state.
  Reply(std::make_shared<DisconnectedEvt>(0, 0, Unit));
  Discover();
  Read(2);
  auto const second = ToBuses.TryTake();
  Connected(*first);
  Reply(std::make_shared<Error>(*second, ErrorCode::ConnectionOngoing, ""));
  EXPECT_EQ(State(), ResourceState::Connected);
}

TEST_F(ResourceMgrTest, RemembersDevicesThatWereConnected) {
  // One value of each of several types, among them a date and a number that is not a number, to
  // show that storing keeps both type and value.
  PropertyCollection const facts{{Property::Path, "here"},
                                 {Property::Type, UnitType::M},
                                 {Property::LaserType, "Point"},
                                 {"time", std::int16_t{5}},
                                 {"last", QDateTime(QDate(2024, 2, 29), QTime(12, 0))},
                                 {"gain", std::numeric_limits<double>::quiet_NaN()}};
  Discover(facts);
  Start();
  Ask(std::make_shared<List>(1, 1));
  // The device was only discovered, never connected, so the restart forgets it.
  EXPECT_TRUE(FromManager.TryTake()->As<ListR>()->Resources.empty());

  Discover(facts);
  Read(1);
  Connected(*ToBuses.TryTake());
  Configuration.ClearCache();
  Start();
  Ask(std::make_shared<List>(1, 1));
  auto const list = FromManager.TryTake();
  // Three things differ from what was discovered: the laser type Point comes back as
  // PointDualAxis, the state is 0 and one connection has been counted.
  auto expected = facts;
  expected.Set(Property::LaserType, "PointDualAxis");
  expected.Set(Property::ConnectionState, 0);
  expected.Set(SystemProperies::ConnectCount, 1);
  ASSERT_EQ(list->As<ListR>()->Resources.size(), 1u);
  EXPECT_EQ(list->As<ListR>()->Resources[0].Properties, expected);
}

TEST_F(ResourceMgrTest, ManyNewDevicesDontReplaceAConnectedOne) {
  ConnectUnit();
  for (int i = 0; i < 2000; ++i) {
    auto discovered = std::make_shared<PeripheralDiscoveredEvt>(Interface, 0);
    discovered->Resource.SerialNumber = 1000 + i;
    Reply(std::move(discovered));
    // All 2000 take 2 s together, too short for the connected device to be dropped because nobody
    // polls it.
    Time.Advance(0.001);
  }
  EXPECT_EQ(State(), ResourceState::Connected);
  Ask(std::make_shared<List>(1, 99));
  auto const list = FromManager.TryTake();
  auto const& units = list->As<ListR>()->Resources;
  EXPECT_EQ(units.size(), ResourceMgr::MaxUnits);
  // The list is full, yet the newest device, 1000 + 1999, is in it, so older ones that are not
  // connected had to make room.
  EXPECT_EQ(units.back().SerialNumber, 2999);
}

}  // namespace
