/*
 * Tests how Bluetooth LE advertising is decoded and how the interface finds, connects and loses
 * devices. The fixture feeds host callbacks in as text and bus manager messages through a socket,
 * then handles them at once on the test's thread. Answers gather in Inbox and calls to the host in
 * Calls, and both are emptied by looking at them, so the order of the checks is part of each test.
 * Time moves only when a test advances it.
 */
#include "devices/links/ble/BTLEInterface.h"

#include <gtest/gtest.h>

#include "ScriptedRadio.h"
#include "devices/bus/ble/LEGuids.h"
#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/bus/dudoror/DudororMessages.h"
#include "devices/bus/messages/PropertyNames.h"
#include "devices/links/ble/ScanRecord.h"
#include "testing/Fuzz.h"
#include "testing/WaitUntil.h"

using namespace Kavrel::Orvo;

namespace {

QString const Address = "00:11:22:33:44:55";
QString const Other = "00:11:22:33:44:66";

QByteArray Advertising(int type, QString const& service = LEGuids::KavrelSerialPortService) {
  return ScriptedRadio::Advertising(type, service);
}
constexpr int OrvoGar_M = 61;
constexpr int OrvoKem = 85;

TEST(ScanRecordTest, DecodesAdvertisingData) {
  auto const record = ScanRecord::FromArray(Advertising(OrvoGar_M));
  EXPECT_EQ(record.Flags, 6);
  // The battery service is listed in its full form: 180f placed in the Bluetooth base UUID.
  EXPECT_EQ(record.UUIDs, QStringList({"0000180f-0000-1000-8000-00805f9b34fb", LEGuids::KavrelSerialPortService}));
  auto const data = ManufacturerData::FromArray(record.ManufacturerData);
  ASSERT_TRUE(data);
  EXPECT_EQ(data->SerialNumber, 1234);
  EXPECT_EQ(data->EMTY, 61);
  // The text form holds the same seven bytes. After 514b comes the serial number with its lowest
  // byte first, so feffffff is 0xfffffffe, or -2 as a signed number; 3d is type 61.
  auto const written = ManufacturerData::FromString("<514bfeff ffff3d>");
  ASSERT_TRUE(written);
  EXPECT_EQ(written->SerialNumber, -2);
  EXPECT_EQ(written->EMTY, 61);
}

// Each element is a length, a type and the data, and the length counts the type too: 020106 is two
// bytes, type 01 and the flags 6. Damage must cost no more than the element it is in, unless the
// length points past the end.
TEST(ScanRecordTest, IgnoresDamagedData) {
  struct {
    char const* Hex;
    int Flags;
    qsizetype Uuids;
    char const* Manufacturer;
  } const cases[] = {
      {"", 0, 0, ""},
      {"0201", 0, 0, ""},                                // ends before its last byte
      {"020106 0101", 6, 0, ""},                         // flags without a value
      {"020106 00 0303aabb", 6, 0, ""},                  // the rest is filler
      {"0403aabbcc 020105", 5, 1, ""},                   // an odd byte
      {"100600112233445566778899aabbccddee", 0, 0, ""},  // one byte short of a UUID
      {"03ff514b 04ffaabbcc", 0, 0, "aabbcc"},           // the last one counts
      {"ffff514b", 0, 0, ""},
  };
  for (auto const& [hex, flags, uuids, manufacturer] : cases) {
    auto const record = ScanRecord::FromArray(QByteArray::fromHex(hex));
    EXPECT_EQ(record.Flags, flags) << hex;
    EXPECT_EQ(record.UUIDs.size(), uuids) << hex;
    EXPECT_EQ(record.ManufacturerData, QByteArray::fromHex(manufacturer)) << hex;
  }
  // Only seven bytes that begin with 514b are accepted. These are empty, one byte short, one byte
  // too long, and of another manufacturer.
  for (char const* foreign : {"", "514bd2040000", "514bd20400003d00", "524bd20400003d"}) {
    EXPECT_FALSE(ManufacturerData::FromArray(QByteArray::fromHex(foreign))) << foreign;
  }
  // The text needs both brackets and valid hexadecimal digits, besides the right beginning.
  for (char const* foreign : {"", "<514bd204 00003d", "<524bd204 00003d>", "<514bd204 0000xx>"}) {
    EXPECT_FALSE(ManufacturerData::FromString(foreign)) << foreign;
  }
}

// The interface without its thread, between a host and a bus manager that the test plays.
class BTLEInterfaceTest : public testing::Test {
 protected:
  // ParseCallback gives null for text it can't read; then nothing is posted and the interface sees
  // no message.
  void Host(QString const& callback) {
    if (auto message = NativeInterface::ParseCallback(callback)) Interface.Post(std::move(message));
    Interface.HandleWaiting();
  }
  void Advertise(QString const& address = Address, QByteArray const& data = Advertising(OrvoGar_M)) {
    // No separator stands between the address and the data: the address has a fixed length of 17
    // characters.
    Host("OnPeripheralDiscovered:" + address + data.toBase64());
  }
  void Manager(MessagePtr message) {
    Socket.Send(std::move(message));
    Interface.HandleWaiting();
  }
  void Connect(int number, QString const& address = Address) {
    // The full name is needed because the method Connect hides the message type of the same name;
    // Disconnect and Host have the same problem.
    auto connect = std::make_shared<Kavrel::Orvo::Connect>(257, number, 1234);
    connect->Path = address;
    Manager(connect);
  }
  void Disconnect(int number, bool isFailure = false, QString const& address = Address) {
    auto disconnect = std::make_shared<Kavrel::Orvo::Disconnect>(257, number);
    disconnect->Path = address;
    disconnect->ProtocolFailure = isFailure;
    Manager(disconnect);
  }
  // Connects the device, up to the point at which the bus would start.
  std::shared_ptr<LinkAvailable const> MakeLink() {
    Advertise();
    // Has to be taken out, or the Next at the end would get this event instead of the
    // LinkAvailable.
    Next<PeripheralDiscoveredEvt>();
    Connect(1);
    Host("OnPeripheralConnected:" + Address + "well");
    return Next<LinkAvailable>();
  }
  void ConnectUnit() {
    auto const link = MakeLink();
    // Plays the bus reporting that it is ready. Only this makes the interface answer the Connect,
    // so the ConnectR carries the number 1 of that request and not the number of this message.
    Manager(std::make_shared<LinkAvailableR>(link->Id, link->SequenceNumber, link->LinkId));
    auto const connected = Next<ConnectR>();
    ASSERT_TRUE(connected);
    EXPECT_EQ(connected->SequenceNumber, 1);
    EXPECT_EQ(connected->LinkId, link->LinkId);
    EXPECT_EQ(connected->Resource, (Resource{1234, {{Property::Path, Address}}}));
    // Drops the calls made while connecting, so that a test can compare the complete list of those
    // that follow.
    Calls.TakeCalls();
  }

  // Takes one message without waiting. The result is null when there is none, but also when it has
  // another type, and that message is then gone.
  template <class T>
  std::shared_ptr<T const> Next() {
    return std::dynamic_pointer_cast<T const>(Inbox.TryTake());
  }
  // "3 Busy", or "nothing".
  QString NextError() {
    auto const error = Next<Error>();
    return error ? Format(u"{0} {1}", error->SequenceNumber, EnumName(error->Code)) : "nothing";
  }
  // Takes a message out when there is one, so a failed check also changes what the next one sees.
  bool IsSilent() { return !Inbox.TryTake(); }

  // The order of these members matters: each is built from those above it, and the socket goes
  // before the interface, context and inbox that it connects.
  ManualClock Time;
  InprocContext Context{Time};
  BlockingQueue Inbox;
  ScriptedHost Calls;
  BTLEInterface Interface{Context, Calls};
  PairSocket Socket = Context.Connect(Interface.Address(), Inbox);
};

TEST_F(BTLEInterfaceTest, AnnouncesAnInjectedDetector) {
  // No host callback is involved: the detector is announced like a found one, and the property
  // IsTestDetector tells them apart.
  Interface.InjectTestDetector(DetectorTypes::OrvoHol_S, 77, true);
  auto const event = Next<PeripheralDiscoveredEvt>();
  ASSERT_TRUE(event);
  EXPECT_EQ(event->Resource.SerialNumber, 77);
  EXPECT_EQ(event->Resource.UnitType(), UnitType::S);
  EXPECT_EQ(*event->Resource.Properties.Get(Property::Path), PropertyValue(QString()));
  EXPECT_EQ(*event->Resource.Properties.Get(Property::IsTestDetector), PropertyValue(true));
}

TEST_F(BTLEInterfaceTest, ReportsDevicesThatAdvertise) {
  Advertise();
  auto const discovered = Next<PeripheralDiscoveredEvt>();
  ASSERT_TRUE(discovered);
  EXPECT_EQ(discovered->Id, AppIdFactory::BTLE_INTERFACE_ID);
  EXPECT_EQ(discovered->Resource.SerialNumber, 1234);
  EXPECT_EQ(discovered->Resource.TryGetValue(Property::Path)->ToString(), Address);
  EXPECT_EQ(discovered->Resource.TryGetValue(Property::Protocol)->UnboxProtocolHint(), ProtocolHint::TarnVexa);

  // The same device with the other service belongs to the classic interface. The event carries
  // that interface's id, so that a Connect can be directed there, and a path with the prefix that
  // it expects.
  Advertise(Address, Advertising(OrvoGar_M, LEGuids::CbSerialPortService));
  auto const classic = Next<PeripheralDiscoveredEvt>();
  ASSERT_TRUE(classic);
  EXPECT_EQ(classic->Id, AppIdFactory::ABT_INTERFACE_ID);
  EXPECT_EQ(classic->Resource.TryGetValue(Property::Path)->ToString(), "classic," + Address);

  // The probe has services of its own, and no serial number when it is new.
  Advertise(Address, QByteArray::fromHex("08ff514b0000000049"));
  EXPECT_EQ(Next<PeripheralDiscoveredEvt>()->Resource.SerialNumber, 9000000 + 0x5544);

  Advertise(Address, QByteArray::fromHex("08ff514bd20400003d"));  // without our service
  Advertise(Address, QByteArray::fromHex("08ff4c00d20400003d"));  // somebody else's
  // In turn: data that isn't Base64, an address cut short, an unknown callback, and two texts
  // without a colon. None may produce an event.
  for (char const* broken :
       {"OnPeripheralDiscovered:00:11:22:33:44:55?", "OnPeripheralDiscovered:00:11", "Nonsense:", "x", ""})
    Host(broken);
  EXPECT_TRUE(IsSilent());
}

TEST_F(BTLEInterfaceTest, ALinkUsesTheProtocolOfItsDevice) {
  // The Connect doesn't name a protocol, so the interface has to remember the device type from the
  // advertising.
  Advertise(Address, Advertising(OrvoKem));
  Next<PeripheralDiscoveredEvt>();
  Connect(1);
  Host("OnPeripheralConnected:" + Address);
  EXPECT_EQ(Next<LinkAvailable>()->Hint, ProtocolHint::Dudoror);
}

TEST_F(BTLEInterfaceTest, ForwardsDataOfAConnectedDevice) {
  BlockingQueue bus;
  auto const link = MakeLink();
  EXPECT_EQ(link->Hint, ProtocolHint::TarnVexa);
  auto const socket = Context.Connect(link->PairAddress, bus);
  // The UUID and the hexadecimal value follow the address directly, without separators.
  auto const data = [&](QString const& uuid, QString const& hex) { Host("OnPeripheralData:" + Address + uuid + hex); };
  data("B9667132-52FD-11E5-885D-FEFF819CDC9F", "01ff");
  data(LEGuids::QKHANDLE_BATTERY_DATA, "64");
  // Half a byte and a digit that isn't hexadecimal are dropped. An empty value is valid, so five
  // reports make three messages on the bus.
  data(LEGuids::QKHANDLE_BATTERY_DATA, "6");
  data(LEGuids::QKHANDLE_BATTERY_DATA, "6x");
  data(LEGuids::QKHANDLE_BATTERY_DATA, "");
  auto const serial = std::dynamic_pointer_cast<SerialDataMessage const>(bus.TryTake());
  ASSERT_TRUE(serial);
  EXPECT_EQ(serial->Data.toHex(), "01ff");
  for (char const* hex : {"64", ""}) {
    auto const value = std::dynamic_pointer_cast<LECharacteristicValue const>(bus.TryTake());
    ASSERT_TRUE(value);
    EXPECT_EQ(value->Uuid, LEGuids::QKHANDLE_BATTERY_DATA);
    EXPECT_EQ(value->Data.toHex(), hex);
  }
  EXPECT_FALSE(bus.TryTake());
}

TEST_F(BTLEInterfaceTest, LinksCallTheHost) {
  NativeInterface native(Calls);
  BlockingQueue bus;
  // This link is used without its thread; HandleWaiting below works through the four messages
  // here, so the calls can be compared without waiting.
  BTLELink link(native, Context, Address, ProtocolHint::Dudoror);
  auto const socket = Context.Connect(link.SocketAddress, bus);
  socket.Send(std::make_shared<SerialDataMessage>("ab"));
  socket.Send(std::make_shared<ReadLECharacteristicValue>("r"));
  socket.Send(std::make_shared<WriteLECharacteristicValue>("w", "c"));
  socket.Send(
      std::make_shared<Dudoror::OutgoingDudororDataMessage>(std::vector<Dudoror::DataPackage>{{"d", "1"}, {"d", "2"}}));
  link.HandleWaiting();
  // Data reaches the host as hexadecimal: "ab" becomes 6162. A Dudoror message becomes one write
  // for each package, in their order.
  EXPECT_EQ(Calls.TakeCalls().replaceInStrings(Address + " ", ""),
            QStringList({"WritePeripheralData 6162", "ReadCharacteristicValue r", "WriteCharacteristicValue w 63",
                         "WriteCharacteristicValue d 31", "WriteCharacteristicValue d 32"}));
}

TEST_F(BTLEInterfaceTest, AnswersConnectsThatFail) {
  Connect(1, "");
  EXPECT_EQ(NextError(), "1 InvalidConnectPath");
  // A host that can't connect now gives Busy, and the request leaves nothing behind: the next one
  // for the same address is accepted.
  Calls.IsAvailable = false;
  Connect(2);
  EXPECT_EQ(NextError(), "2 Busy");
  Calls.IsAvailable = true;
  Connect(3);
  // Request 3 is still open for this address. Only the new request is refused; 3 keeps waiting and
  // gets its own answer from the host's failure below.
  Connect(5);
  EXPECT_EQ(NextError(), "5 ConnectionOngoing");
  Host("OnPeripheralConnectFail:" + Address + "no");
  EXPECT_EQ(NextError(), "3 ConnectionFailed");
  Connect(6);  // not before it is seen again
  EXPECT_EQ(NextError(), "6 Busy");
  Advertise();
  EXPECT_TRUE(Next<PeripheralDiscoveredEvt>());
  Connect(7);
  // Of the six requests, three reach the host for this address.
  EXPECT_EQ(Calls.TakeCalls().count("ConnectPeripheral " + Address), 3);
  // The host reports a refused pairing as an ordinary failure with a special text, which has to
  // become an error code of its own.
  Host("OnPeripheralConnectFail:" + Address + Kavrel::Orvo::Host::PairingRefused);
  EXPECT_EQ(NextError(), "7 PairingRefused");
}

// A device at the edge of its range may need half a minute.
TEST_F(BTLEInterfaceTest, ADeviceThatConnectsSlowlyHoldsUpNoOther) {
  // The host never reports on this device, so its request stays open during the whole test.
  Connect(1, Other);
  auto const link = MakeLink();
  BlockingQueue bus;
  auto const socket = Context.Connect(link->PairAddress, bus);
  Manager(std::make_shared<LinkAvailableR>(link->Id, link->SequenceNumber, link->LinkId));
  EXPECT_TRUE(Next<ConnectR>());
  socket.Send(std::make_shared<ReadLECharacteristicValue>("r"));
  // The link now runs on its own thread, so the call can come a little later than the message.
  WaitUntil([&] { return Calls.TakeCalls().contains("ReadCharacteristicValue " + Address + " r"); }, "the request");
  EXPECT_FALSE(bus.TryTake());
}

TEST_F(BTLEInterfaceTest, ADeviceCanBeFoundAgainAfterAConnectTimeout) {
  Connect(1);
  // The limit lies between the 29 seconds here and the 31 below. Advancing the clock does nothing
  // by itself; the interface notices when it next handles its queue.
  Time.Advance(29);
  Interface.HandleWaiting();
  EXPECT_TRUE(IsSilent());
  Time.Advance(2);
  Interface.HandleWaiting();
  EXPECT_EQ(NextError(), "1 ConnectionFailed");
  EXPECT_TRUE(Calls.TakeCalls().contains("CancelConnectPeripheral " + Address));
  Advertise();
  EXPECT_TRUE(Next<PeripheralDiscoveredEvt>());
}

TEST_F(BTLEInterfaceTest, ADeviceThatReturnsWithANewAddressIsNoLongerAwaitedAtTheOldOne) {
  Connect(1);
  // The same serial number at another address counts as the device having moved only after about
  // three seconds of connecting: at 2.9 the request stays open, at 3.1 it is given up.
  Time.Advance(2.9);
  Advertise(Other);  // as another device with the same serial number does
  EXPECT_TRUE(Next<PeripheralDiscoveredEvt>());
  EXPECT_TRUE(IsSilent());
  Time.Advance(0.2);
  Advertise(Other);
  // The error comes before the event, so the old request is settled when the new address is
  // announced.
  EXPECT_EQ(NextError(), "1 ConnectionFailed");
  EXPECT_TRUE(Next<PeripheralDiscoveredEvt>());
  EXPECT_TRUE(Calls.TakeCalls().contains("CancelConnectPeripheral " + Address));
}

// Between the host's connection and the bus's start.
TEST_F(BTLEInterfaceTest, ADeviceLostBeforeItsBusIsReadyCanBeFoundAgain) {
  // The link ends either by the host's report or by 31 seconds without an answer from the bus. The
  // bus manager sees the same in both cases, and the second round also shows that the device can
  // be found after the first.
  for (bool const isSilent : {false, true}) {
    auto const link = MakeLink();
    if (isSilent) {
      Time.Advance(31);
      Interface.HandleWaiting();
      EXPECT_TRUE(Calls.TakeCalls().contains("DisconnectPeripheral " + Address));
    } else {
      Host("OnPeripheralDisconnected:" + Address + "gone");
    }
    EXPECT_EQ(Next<LinkUnavailable>()->LinkId, link->LinkId);
    EXPECT_EQ(NextError(), "1 ConnectionFailed");
    Manager(std::make_shared<LinkAvailableR>(link->Id, link->SequenceNumber, link->LinkId));  // too late
    EXPECT_TRUE(IsSilent());
  }
}

// The interface must not wait for the link's thread, which runs until the device is gone.
TEST_F(BTLEInterfaceTest, IgnoresASecondReportThatABusIsReady) {
  auto const link = MakeLink();
  auto const ready = std::make_shared<LinkAvailableR>(link->Id, link->SequenceNumber, link->LinkId);
  Manager(ready);
  EXPECT_TRUE(Next<ConnectR>());
  Manager(ready);
  EXPECT_TRUE(IsSilent());
}

TEST_F(BTLEInterfaceTest, ALostDeviceCanBeFoundAgain) {
  ConnectUnit();
  Host("OnPeripheralDisconnected:" + Address + "gone");
  EXPECT_TRUE(Next<LinkUnavailable>());
  ConnectUnit();
  // A connected device doesn't advertise, so this means that its connection is gone. The
  // advertising only cleans up the old link and isn't announced; the next one is.
  Advertise();  // its loss was missed
  EXPECT_EQ(Calls.TakeCalls(), QStringList("DisconnectPeripheral " + Address));
  EXPECT_TRUE(Next<LinkUnavailable>());
  EXPECT_TRUE(IsSilent());
  ConnectUnit();
}

// A device that stays connected does not advertise: it would be lost until somebody switches it off.
TEST_F(BTLEInterfaceTest, DisconnectsADeviceThatConnectsAfterTheTimeout) {
  Connect(1);
  Time.Advance(31);
  Interface.HandleWaiting();
  EXPECT_EQ(NextError(), "1 ConnectionFailed");
  Calls.TakeCalls();
  // The request has already been answered with an error, so nobody would use this connection and
  // the interface has the host end it.
  Host("OnPeripheralConnected:" + Address + "late");
  EXPECT_EQ(Calls.TakeCalls(), QStringList("DisconnectPeripheral " + Address));
  Host("OnPeripheralDisconnected:" + Address + "done");
  ConnectUnit();
}

TEST_F(BTLEInterfaceTest, DisconnectsAndIgnoresAFailingDeviceForAWhile) {
  ConnectUnit();
  Disconnect(2);
  EXPECT_EQ(Calls.TakeCalls(), QStringList("DisconnectPeripheral " + Address));
  EXPECT_TRUE(Next<LinkUnavailable>());
  EXPECT_EQ(Next<DisconnectR>()->SequenceNumber, 2);
  // Without a protocol failure there is no pause: the device is announced again at once.
  ConnectUnit();
  Disconnect(3, true);
  EXPECT_TRUE(Next<LinkUnavailable>());
  EXPECT_TRUE(Next<DisconnectR>());
  // After a protocol failure advertising is ignored for about 20 seconds: still at 19, no longer
  // at 21.
  Time.Advance(19);
  Advertise();
  EXPECT_TRUE(IsSilent());
  Time.Advance(2);
  ConnectUnit();

  Disconnect(4, false, "");
  EXPECT_EQ(NextError(), "4 InvalidConnectPath");
  Advertise(Other);
  EXPECT_TRUE(Next<PeripheralDiscoveredEvt>());
  // The device has been seen but isn't connected, which gives another error than a path that can't
  // be used.
  Disconnect(5, false, Other);
  EXPECT_EQ(NextError(), "5 Busy");
}

TEST_F(BTLEInterfaceTest, ManyAddressesDontAffectAConnectedDevice) {
  ConnectUnit();
  // Makes 2000 different addresses from the counter; 300 gives 00:00:00:00:01:2c. The connected
  // device has to be known afterwards, or the Disconnect would be refused.
  for (int i = 0; i < 2000; ++i) {
    Advertise(QString("00:00:00:00:%1:%2").arg(i / 256, 2, 16, QChar('0')).arg(i % 256, 2, 16, QChar('0')));
    EXPECT_TRUE(Next<PeripheralDiscoveredEvt>());
  }
  Disconnect(2);
  EXPECT_TRUE(Next<LinkUnavailable>());
}

FUZZ(ScanRecord) { ManufacturerData::FromArray(ScanRecord::FromArray(bytes).ManufacturerData); }

FUZZ(HostCallback) {
  // Unreadable input is the normal case here, so logging is off during the call. The level is
  // restored because the setting is global.
  auto const level = Log::MinLogLevel();
  Log::SetMinLogLevel(LogLevel::Off);
  NativeInterface::ParseCallback(QString::fromUtf8(bytes));
  Log::SetMinLogLevel(level);
}

}  // namespace
