/*
 * Runs the bus manager with a scripted interface on their real threads, while the test sends
 * requests and reads answers as the resource manager would. Each test follows a unit from
 * discovery through Connect to its loss or removal. Messages come in a fixed order except where
 * two threads report, so a test has to take each one in turn.
 */
#include "devices/bus/manager/BusManager.h"

#include <gtest/gtest.h>

#include "ScriptedInterface.h"

using namespace Kavrel::Orvo;
using namespace std::chrono_literals;

namespace {

constexpr std::int32_t Unit = ScriptedInterface::SerialNumber;

// The test plays the resource manager.
class BusManagerTest : public testing::Test {
 protected:
  BusManagerTest() {
    // Both run before they are introduced to each other. AddInterface makes the interface announce
    // its unit, so each test finds that event first in the inbox.
    Busses.Start();
    Interface.Start();
    Busses.AddInterface(Interface.ID(), Interface.Address());
  }
  ~BusManagerTest() override { Busses.Shutdown(); }

  void Send(MessagePtr message) { Socket.Send(std::move(message)); }

  // The next message. Throws when it has another type.
  template <class T>
  std::shared_ptr<T const> Next() {
    // The answers come from other threads, so this waits, but a missing one fails the test after
    // 30 seconds instead of hanging it.
    auto const message = Inbox.Take(std::chrono::steady_clock::now() + 30s);
    auto const expected = std::dynamic_pointer_cast<T const>(message);
    if (!expected) throw std::runtime_error(message ? typeid(*message).name() : "nothing came");
    return expected;
  }

  void ConnectUnit() {
    // Next throws on an unexpected type, so the discovery has to be taken before the answer to the
    // Connect.
    Next<PeripheralDiscoveredEvt>();
    auto connect = std::make_shared<Connect>(257, 1, Unit);
    connect->InterfaceId = Interface.ID();
    Send(connect);
    Next<ConnectR>();
  }

  Clock Time;
  InprocContext Context{Time};
  BlockingQueue Inbox;
  ScriptedInterface Interface{Context};
  BusManager Busses{Context};
  PairSocket Socket = Context.Connect(InprocConfig::BusManager, Inbox);
};

TEST_F(BusManagerTest, ForwardsRequestsAndAnswers) {
  auto const discovered = Next<PeripheralDiscoveredEvt>();
  EXPECT_EQ(discovered->Resource.SerialNumber, Unit);

  // A unit that is found but not connected has no bus yet, so the manager itself answers, with the
  // number of the request and the unit's serial number in the text.
  Send(std::make_shared<Read>(257, 10, Unit, QStringList{Property::Psd0X}));
  auto const early = Next<Error>();
  EXPECT_EQ(early->Code, ErrorCode::ResourceUnavailable);
  EXPECT_EQ(early->SequenceNumber, 10);
  EXPECT_EQ(early->Text, "BusMgrLogic::OnRead 7");

  auto connect = std::make_shared<Connect>(257, 11, Unit);
  connect->InterfaceId = discovered->Id;
  Send(connect);
  auto const connected = Next<ConnectR>();
  EXPECT_EQ(connected->SequenceNumber, 11);
  EXPECT_EQ(connected->Resource.SerialNumber, Unit);

  Send(std::make_shared<Read>(257, 12, Unit, QStringList{Property::Psd0X, Property::Psd0Y}));
  auto const read = Next<ReadR>();
  EXPECT_EQ(std::pair(read->Id, read->SequenceNumber), std::pair(257, 12));
  EXPECT_EQ(read->Values, (PropertyCollection{{Property::Psd0X, 1.5}, {Property::Psd0Y, 1.5}}));

  Send(std::make_shared<Write>(257, 13, Unit, PropertyCollection{{"gain", std::uint32_t{3}}}));
  EXPECT_EQ(*Next<WriteR>()->Values.Get("gain"), PropertyValue(std::uint32_t{3}));

  // This refusal comes from the link and has to arrive under the requester's own number, 14.
  Send(std::make_shared<Read>(257, 14, Unit, QStringList{"broken"}));
  auto const refused = Next<Error>();
  EXPECT_EQ(std::pair(refused->SequenceNumber, refused->Text), std::pair(14, QString("broken")));

  auto disconnect = std::make_shared<Disconnect>(257, 15);
  disconnect->Target = Unit;
  disconnect->Path = "seven";
  Send(disconnect);
  bool isAnswered = false, isGone = false;  // in either order: two threads report
  for (int i = 0; i < 2; ++i) {
    auto const message = Next<Message>();
    isAnswered |= message->As<DisconnectR>() && message->SequenceNumber == 15;
    isGone |= message->As<DisconnectedEvt>() != nullptr;
  }
  EXPECT_TRUE(isAnswered && isGone);

  Send(std::make_shared<Write>(257, 16, Unit));
  EXPECT_EQ(Next<Error>()->Text, "BusMgrLogic::OnWrite 7");
}

TEST_F(BusManagerTest, DropsAFailingDeviceAndReconnectsIt) {
  ConnectUnit();
  Interface.Fail();
  EXPECT_EQ(Next<DisconnectedEvt>()->Resource, Unit);

  // No new discovery is needed: the manager still accepts a Connect for the unit after dropping
  // it.
  auto connect = std::make_shared<Connect>(257, 2, Unit);
  connect->InterfaceId = Interface.ID();
  Send(connect);
  EXPECT_EQ(Next<ConnectR>()->SequenceNumber, 2);
}

TEST_F(BusManagerTest, ContinuesAfterAnException) {
  Next<PeripheralDiscoveredEvt>();
  // Nobody listens at this address. The failure must not end the manager's thread, which the
  // answer to the next request shows.
  Busses.AddInterface(1, "inproc://nobody");
  Send(std::make_shared<Read>(257, 1, 1234));
  EXPECT_EQ(Next<Error>()->Text, "BusMgrLogic::OnRead 1234");
}

TEST(BusManagerShutdown, WorksWhileMessagesArrive) {
  for (int round = 0; round < 100; ++round) {
    Clock const clock;
    InprocContext context(clock);
    BlockingQueue inbox;
    ScriptedInterface interface(context);
    BusManager busses(context);
    auto const socket = context.Connect(InprocConfig::BusManager, inbox);
    busses.Start();
    interface.Start();
    busses.AddInterface(interface.ID(), interface.Address());
    // The discovery; it needn't be checked here.
    inbox.Take();
    auto connect = std::make_shared<Connect>(257, 1, Unit);
    connect->InterfaceId = interface.ID();
    socket.Send(connect);

    // Declared last and so destroyed first: it goes on sending during and after the shutdown, and
    // is joined while the socket and the inbox still exist.
    std::jthread const traffic([&](std::stop_token const& stop) {
      for (int number = 2; !stop.stop_requested(); ++number) {
        socket.Send(std::make_shared<Read>(257, number, Unit, QStringList{Property::Psd0X}));
        std::this_thread::yield();
      }
    });
    // Taking one more answer in each round moves the shutdown to another moment, from before the
    // Connect is answered to the midst of the reads. In odd rounds the interface goes first.
    for (int i = 0; i < round; ++i) inbox.Take();
    if (round % 2) interface.ShutDown();
    busses.Shutdown();
  }
}

}  // namespace
