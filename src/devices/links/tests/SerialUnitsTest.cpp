/*
 * Sends requests to the bus manager over an in-process socket and checks the replies and events
 * that land in an inbox. Below the manager runs a real interface: the classic one talks to
 * scripted sockets, the TCP one to real loopback connections. Replies come from other threads, so
 * the tests wait for them with a deadline. A derived fixture owns the interface and has to call
 * Start before a test sends anything. The pairing test does without the manager and handles the
 * interface's messages by hand.
 */
#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>

#include "ScriptedSerialPort.h"
#include "devices/bus/manager/BusManager.h"
#include "devices/bus/messages/PropertyNames.h"
#include "devices/links/classic/ABTInterface.h"
#include "devices/links/tcp/TCPIPInterface.h"
#include "testing/ScriptedHost.h"
#include "testing/WaitUntil.h"

using namespace Kavrel::Orvo;
using namespace std::chrono_literals;
using Vexa::ScriptedVexaUnit;

namespace {

constexpr std::int32_t SerialUnit = 1234;
QString const SerialAddress = "00:11:22:33:44:55";
QString const Path = "classic," + SerialAddress;

// The test plays the resource manager, with a real interface and bus below.
class SerialUnitsTest : public testing::Test {
 protected:
  void Start(IInterface& busInterface) {
    // Connect puts this ID into its requests, so it has to be set before the first one.
    InterfaceId = busInterface.ID();
    Busses.Start();
    busInterface.Start();
    Busses.AddInterface(busInterface.ID(), busInterface.Address());
  }
  // Runs after the derived fixture has destroyed its interface, but while the context and the
  // inbox still exist.
  ~SerialUnitsTest() override { Busses.Shutdown(); }

  void Connect(int number, QString const& path = Path, std::int32_t unit = SerialUnit) {
    // The full name is needed because the fixture's own Connect method hides the message type.
    auto connect = std::make_shared<Kavrel::Orvo::Connect>(257, number, unit);
    connect->InterfaceId = InterfaceId;
    connect->Path = path;
    Socket.Send(connect);
  }
  void Disconnect(int number, QString const& path) {
    auto disconnect = std::make_shared<Kavrel::Orvo::Disconnect>(257, number);
    disconnect->Target = SerialUnit;
    disconnect->Path = path;
    Socket.Send(disconnect);
  }
  void ReadPsd(int number) {
    Socket.Send(std::make_shared<Read>(257, number, SerialUnit, QStringList{Property::Psd0X}));
    auto const reply = Next<ReadR>();
    EXPECT_EQ(reply->SequenceNumber, number);
    // The scripted unit reports 1.5 for this property; the reply must hold this value and nothing
    // else.
    EXPECT_EQ(reply->Values, (PropertyCollection{{Property::Psd0X, 1.5}}));
  }

  // The next message. Throws when it has another type. Discoveries are skipped: the bus reports a device that answers
  // before the bus knows that it is connected.
  template <class T>
  std::shared_ptr<T const> Next() {
    // Null after 30 seconds without a message, which ends in the "nothing came" exception. Each
    // skipped discovery starts a new wait of 30 seconds.
    auto const message = Inbox.Take(std::chrono::steady_clock::now() + 30s);
    // Tested before the skipping below, so that a test can still ask for a discovery itself.
    if (auto const expected = std::dynamic_pointer_cast<T const>(message)) return expected;
    if (message && message->As<PeripheralDiscoveredEvt>()) return Next<T>();
    throw std::runtime_error(message ? typeid(*message).name() : "nothing came");
  }
  // The disconnect is answered and the device is lost, in either order, since two threads report.
  void ExpectDisconnected(int number) {
    bool isAnswered = false, isGone = false;
    for (int i = 0; i < 2; ++i) {
      // Every message fits this type, so Next skips no discoveries here and the loop has to do it.
      auto const message = Next<Message>();
      // Takes back the count of this round. With a discovery, the answer and the loss, i runs 0,
      // 0, 1 and three messages are taken. Any other message uses up a round and makes the
      // expectation fail.
      if (message->As<PeripheralDiscoveredEvt>()) --i;
      isAnswered |= message->As<DisconnectR>() && message->SequenceNumber == number;
      isGone |= message->As<DisconnectedEvt>() != nullptr;
    }
    EXPECT_TRUE(isAnswered && isGone);
  }
  ErrorCode NextError(int number) {
    auto const error = Next<Error>();
    EXPECT_EQ(error->SequenceNumber, number);
    return error->Code;
  }

  // The order of these members matters: the context is built from the clock, and the socket needs
  // both the context and the inbox.
  Clock Time;
  InprocContext Context{Time};
  BlockingQueue Inbox;
  BusManager Busses{Context};
  PairSocket Socket = Context.Connect(InprocConfig::BusManager, Inbox);
  std::int32_t InterfaceId = 0;
};

// --- Classic Bluetooth -----------------------------------------------------------------------------------------------

class ClassicHost : public ScriptedHost {
 public:
  // Read when a socket is created, so a change affects later connections only. It is atomic
  // because the test sets it while the interface is running.
  std::atomic<ScriptedSocket::Answer> Answer = ScriptedSocket::Answer::Yes;
  // Of the device that was connected last; null before.
  std::shared_ptr<SerialPort> LastPort() {
    std::lock_guard const lock(m_Mutex);
    return m_LastPort;
  }
  std::function<void(BluetoothBroadcast const&)> Broadcast;

 private:
  std::unique_ptr<HostSocket> CreateRfcommSocket(QString const& address, int channel) override {
    Note({"CreateRfcommSocket", address, QString::number(channel)});
    // Each connection gets a port of its own, so closing an old one does not disturb the next. The
    // test shares it with the socket and can drop the line from the device's side.
    auto const port = std::make_shared<SerialPort>();
    std::lock_guard const lock(m_Mutex);
    m_LastPort = port;
    return std::make_unique<ScriptedSocket>(port, Answer);
  }
  void SetBroadcastReceiver(std::function<void(BluetoothBroadcast const&)> receiver) override {
    Broadcast = std::move(receiver);
  }

  std::mutex m_Mutex;
  std::shared_ptr<SerialPort> m_LastPort;
};

class ClassicTest : public SerialUnitsTest {
 protected:
  // The interface is a member of this class and exists by now; the base constructor could not
  // start it yet.
  ClassicTest() { Start(Interface); }

  // Declared before the interface, which is built with it and must be destroyed first.
  ClassicHost Host;
  ABTInterface Interface{Context, Host};
};

TEST_F(ClassicTest, ReadsLosesAndReconnectsADevice) {
  // The same device connects twice, with the numbers 10 and 20 for connecting and 11 and 21 for
  // reading, so a late reply from the first round would be noticed in the second.
  for (int const number : {10, 20}) {
    Connect(number);
    auto const connected = Next<ConnectR>();
    EXPECT_EQ(connected->SequenceNumber, number);
    EXPECT_EQ(connected->Resource, (Resource{SerialUnit, {{Property::Path, Path}}}));
    ReadPsd(number + 1);
    // The device drops the line: the blocked read returns nothing, and the loss is reported
    // without any request.
    Host.LastPort()->Close();
    EXPECT_EQ(Next<DisconnectedEvt>()->Resource, SerialUnit);
  }
  // One socket for each of the two connects, both on channel 1, and no other noted call.
  EXPECT_EQ(Host.TakeCalls(), QStringList(2, "CreateRfcommSocket " + SerialAddress + " 1"));

  // The third connection ends by request and not by a loss, so an answer is due as well as the
  // event.
  Connect(30);
  Next<ConnectR>();
  Disconnect(31, Path);
  ExpectDisconnected(31);
}

TEST_F(ClassicTest, AnswersEveryConnect) {
  // Missing or unknown kinds and bad addresses are refused. The fourth path differs from a
  // well-formed one only in its lower-case digit.
  for (QString const path : {"", "classic", "classic,zz", "classic,00:11:22:33:44:5a", "le,00:11:22:33:44:55"}) {
    Connect(1, path);
    EXPECT_EQ(NextError(1), ErrorCode::InvalidConnectPath) << path.toStdString();
  }
  Host.Answer = ScriptedSocket::Answer::No;
  Connect(2);
  EXPECT_EQ(NextError(2), ErrorCode::ResourceUnavailable);
  // Counts all calls since the test began, including any that the bad paths had caused. A line
  // that fails is expected to cost three calls, a refused pairing below just one.
  EXPECT_EQ(Host.TakeCalls().size(), 3);

  Host.Answer = ScriptedSocket::Answer::Refused;
  Connect(2);
  EXPECT_EQ(NextError(2), ErrorCode::PairingRefused);
  EXPECT_EQ(Host.TakeCalls().size(), 1);

  Host.Answer = ScriptedSocket::Answer::Yes;
  Connect(3);
  Next<ConnectR>();
  // Unit 3's connection stays open: a disconnect that names another path gets an error and must
  // not end it.
  Disconnect(4, "classic,somewhere else");
  EXPECT_EQ(NextError(4), ErrorCode::ResourceUnavailable);
  Connect(5, Path, 77);  // another device of the same line
  auto const other = Next<ConnectR>();
  EXPECT_EQ(other->SequenceNumber, 5);
  EXPECT_EQ(other->Resource.SerialNumber, 77);
}

// The interface alone, without its thread.
TEST(ABTInterfaceTest, ConnectsOneAfterTheOtherAndConfirmsOnlyTheirPairing) {
  ManualClock time;
  InprocContext context(time);
  ClassicHost host;
  host.IsAvailable = false;
  // The first connect hangs in the socket, which keeps it ongoing while the other messages are
  // handled.
  host.Answer = ScriptedSocket::Answer::Never;
  ABTInterface interface(context, host);
  BlockingQueue inbox;
  auto const manager = context.Connect(interface.Address(), inbox);
  auto const send = [&](MessagePtr message) {
    // No thread runs the interface here, so each message is handled on the test's thread before
    // send returns.
    manager.Send(std::move(message));
    interface.HandleWaiting();
  };
  send(std::make_shared<InterfaceAddedEv>(interface.ID(), 0));
  // The host says that Bluetooth is not available, so adding the interface has to ask for it.
  EXPECT_EQ(host.TakeCalls(), QStringList("EnableBluetooth"));

  // Connects 1 and 3 name the same address for different units, and 2 names another one. As the
  // first still hangs, one of the others is turned down at once.
  for (int number = 1; number <= 3; ++number) {
    auto connect = std::make_shared<Connect>(257, number, number);
    connect->Path = number == 2 ? "classic,00:11:22:33:44:66" : Path;
    send(connect);
  }
  EXPECT_EQ(std::dynamic_pointer_cast<Error const>(inbox.TryTake())->Code, ErrorCode::ConnectionOngoing);
  // A connect to the first address has been requested, none to the second. Only the first may be
  // confirmed.
  for (QString const address : {"00:11:22:33:44:66", "00:11:22:33:44:77"}) {
    host.Broadcast(BluetoothPairingRequest{address, 2});
  }
  interface.HandleWaiting();
  // The socket is created on another thread. The host notes the call before it sets the port, so
  // the calls taken below include the first connect.
  WaitUntil([&] { return host.LastPort() != nullptr; }, "the port");
  QStringList const calls = host.TakeCalls();
  EXPECT_TRUE(calls.contains("SetPairingConfirmation 00:11:22:33:44:66 true"));
  // Searches the joined text, so no call of any kind may mention the unknown address.
  EXPECT_FALSE(calls.join(' ').contains(":77"));
  // The second connect is still waiting for its turn.
  EXPECT_FALSE(calls.contains("CreateRfcommSocket 00:11:22:33:44:66 1"));
}

// --- TCP -------------------------------------------------------------------------------------------------------------

// Null when no listener is there.
std::shared_ptr<TcpSocket> Reach(char const* address, std::uint16_t port) {
  sockaddr_in name{};
  name.sin_family = AF_INET;
  // The socket API wants the port in network byte order; inet_addr already returns the address
  // that way.
  name.sin_port = htons(port);
  name.sin_addr.s_addr = inet_addr(address);
  int const descriptor = socket(AF_INET, SOCK_STREAM, 0);
  auto const client = std::make_shared<TcpSocket>(descriptor);
  return connect(descriptor, reinterpret_cast<sockaddr*>(&name), sizeof(name)) == 0 ? client : nullptr;
}

class TcpTest : public SerialUnitsTest {
 protected:
  TcpTest() { Start(Interface); }

  // Port 0 lets the system pick a free one, so tests have to ask Port() for it.
  TCPIPInterface Interface{Context, "127.0.0.1", 0};
};

TEST_F(TcpTest, ReadsADeviceThatConnectsItself) {
  // The device ends the first round by closing, the application ends the second by a disconnect.
  for (int round = 0; round < 2; ++round) {
    auto const unit = Reach("127.0.0.1", Interface.Port());
    // Answers requests until Read returns nothing. The thread is joined at the end of each round,
    // so the connection has to be closed by then.
    std::jthread const firmware([unit] {
      while (auto const request = unit->Read(100)) unit->Write(ScriptedVexaUnit().Answer(*request));
    });
    auto const discovered = Next<PeripheralDiscoveredEvt>();
    EXPECT_EQ(discovered->Resource.SerialNumber, SerialUnit);
    EXPECT_EQ(discovered->Resource.UnitTypeName(), "Pulvo");
    // The path is not known beforehand; the discovery tells under which one this connection can be
    // reached.
    auto const path = discovered->Resource.TryGetValue(Property::Path)->ToString();
    Connect(1, path);
    EXPECT_EQ(Next<ConnectR>()->SequenceNumber, 1);
    ReadPsd(2);
    if (round == 0) {
      unit->Close();
      EXPECT_EQ(Next<DisconnectedEvt>()->Resource, SerialUnit);
    } else {
      Disconnect(3, path);
      ExpectDisconnected(3);
    }
  }
  // Unlike the classic interface, this one reports an unknown path as a failed connection.
  Connect(4, "nowhere");
  EXPECT_EQ(NextError(4), ErrorCode::ConnectionFailed);
}

TEST_F(TcpTest, ListensOnOtherAddressesOnlyOnRequest) {
  EXPECT_FALSE(Reach("127.0.0.2", Interface.Port()));
  InprocContext context(Time);
  TCPIPInterface const open(context, "0.0.0.0", 0);
  EXPECT_TRUE(Reach("127.0.0.2", open.Port()));
  // The fixture's interface already holds this port, and the constructor reports that by throwing.
  EXPECT_THROW(TCPIPInterface(context, "127.0.0.1", Interface.Port()), std::system_error);
  EXPECT_THROW(TCPIPInterface(context, "somewhere", 0), std::system_error);
}

}  // namespace
