/*
 * Finds Bluetooth LE devices and steers the connection to each through a state machine, kept by
 * address. Reports of the host and requests of the bus manager both pass through the worker's
 * queue and become events of the device's state. A discovery is first parsed and filtered by
 * manufacturer data and service. Once a link is set up and the bus manager has answered, the link
 * starts and its state hears of that too. The number of remembered devices is kept down by
 * forgetting idle ones.
 */
#include "devices/links/ble/BTLEInterface.h"

#include "devices/bus/ble/LEGuids.h"
#include "devices/bus/catalogue/DetectorDatabase.h"
#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/bus/messages/Bytes.h"
#include "devices/bus/messages/PropertyNames.h"
#include "devices/links/ble/ScanRecord.h"

namespace Kavrel::Orvo {
namespace {

// Far more devices than a hall holds. A device that keeps changing its address must not fill the memory.
constexpr std::size_t MaxDevices = 200;

// A device that has no serial number yet gets one from its address.
std::int32_t RetrieveSerialNumberForAndroid(std::int32_t serialNumber, QString const& address) {
  if (serialNumber != 0) return serialNumber;
  // An address ending in 12:34 gives the bytes 0x12 and 0x34. Two bytes keep the result between
  // 9,000,000 and 9,065,535, and the same address gives the same number each time. Addresses that
  // share this ending share the number.
  auto const lastBytes = QByteArray::fromHex(address.last(5).toLatin1().replace(':', ""));
  return 9'000'000 + ByteReader(lastBytes).Read<std::uint16_t>();
}

}  // namespace

BTLEInterface::BTLEInterface(InprocContext& context, Host& host)
    : InterfaceBase("BTLE", AppIdFactory::BTLE_INTERFACE_ID, context), m_Native(host) {}

// The host's Bluetooth is on when this returns, so a search for devices may follow at once.
void BTLEInterface::Start() {
  InterfaceBase::Start();
  // Reports are posted and not handled in the callback, so that states and links are touched on
  // the worker's thread alone.
  m_Native.KavrelStartBluetooth([this](MessagePtr reported) { Post(std::move(reported)); });
}

void BTLEInterface::ShutDown() {
  // The host stops first, while the worker and the links that its reports are meant for still
  // exist.
  m_Native.KavrelStopBluetooth();
  InterfaceBase::ShutDown();
}

void BTLEInterface::HandleMessage(MessagePtr const& message) {
  if (auto const* data = message->As<PeripheralData>()) {
    // Data goes straight to the link, past the state machine, and is dropped when the device has
    // no link.
    if (auto* const link = FindLink(data->Address)) link->OnPeripheralData(*data);
  } else if (auto const* discovered = message->As<PeripheralDiscovered>()) {
    OnPeripheralDiscovered(*discovered);
  } else if (auto const* event = message->As<PeripheralEvent>()) {
    OnPeripheralEvent(*event);
  } else if (auto const connect = std::dynamic_pointer_cast<Connect const>(message)) {
    OnConnect(connect);
  } else if (auto const disconnect = std::dynamic_pointer_cast<Disconnect const>(message)) {
    OnDisconnect(disconnect);
  }
}

void BTLEInterface::OnConnect(std::shared_ptr<Connect const> const& connect) {
  if (connect->Path.isEmpty()) {
    return PostMessage(
        std::make_shared<Error>(*connect, ErrorCode::InvalidConnectPath, Format(u"No path for {0}", connect->Target)));
  }
  Log::Debug(Module(), u"Connect serial number {0} UUID {1}", connect->Target, connect->Path);
  // A connect creates the state of an address that is new, so the device need not have been
  // discovered before. A disconnect of an unknown address is answered with an error instead.
  GetState(connect->Path).SendEvent(DeviceState::Event::Connect, connect);
}

void BTLEInterface::OnDisconnect(std::shared_ptr<Disconnect const> const& disconnect) {
  auto const found = m_DeviceStates.find(disconnect->Path);
  if (found != m_DeviceStates.end()) return found->second->SendEvent(DeviceState::Event::Disconnect, disconnect);
  Log::Error(Module(), u"Disconnect of {0}, which is not known", disconnect->Path);
  PostMessage(std::make_shared<Error>(*disconnect, ErrorCode::InvalidConnectPath, disconnect->Path));
}

void BTLEInterface::OnPeripheralEvent(PeripheralEvent const& event) {
  auto const found = m_DeviceStates.find(event.Address);
  // The host may still report on a device that has been forgotten; such an event must not bring
  // its state back.
  if (found == m_DeviceStates.end()) return;
  switch (event.What) {
    case PeripheralEvent::Kind::Connected:
      return found->second->SendEvent(DeviceState::Event::OnPeripheralConnected);
    case PeripheralEvent::Kind::ConnectFail:
      // A refused pairing has its own event, so that the state can treat it differently from a
      // failure worth another attempt.
      return found->second->SendEvent(event.Reason == Host::PairingRefused
                                          ? DeviceState::Event::OnPairingRefused
                                          : DeviceState::Event::OnPeripheralConnectFail);
    case PeripheralEvent::Kind::Disconnected:
      return found->second->SendEvent(DeviceState::Event::OnPeripheralDisconnected);
  }
}

// Announces a detector without any radio contact and without a state. Its path is empty, and
// OnConnect answers a request with an empty path with InvalidConnectPath.
void BTLEInterface::InjectTestDetector(DetectorTypes type, std::int32_t serialNumber, bool isTest) {
  auto event = std::make_shared<PeripheralDiscoveredEvt>(ID(), 0);
  event->Resource.SerialNumber = serialNumber;
  event->Resource.Properties.Set(Property::Path, QString());
  if (isTest) event->Resource.Properties.Set(Property::IsTestDetector, true);
  DetectorDatabase::FillResource(event->Resource.Properties, type);
  PostMessage(std::move(event));
}

void BTLEInterface::OnPeripheralDiscovered(PeripheralDiscovered const& discovered) {
  auto const record = ScanRecord::FromArray(discovered.Data);
  auto const data = ManufacturerData::FromArray(record.ManufacturerData);
  if (!data) {
    // Devices of other makes are passed over silently; data that begins with the right letters but
    // cannot be read is worth a log line.
    if (!record.ManufacturerData.startsWith("QK")) return;
    return LogUnlisted(discovered.Address, "it advertises " + record.ManufacturerData.toHex(' '));
  }

  bool const isClassic = record.UUIDs.contains(LEGuids::CbSerialPortService);
  auto const type = static_cast<DetectorTypes>(data->EMTY);
  // OrvoMek is let through on its type alone, whatever services it advertises.
  if (!isClassic && !record.UUIDs.contains(LEGuids::KavrelSerialPortService) && type != DetectorTypes::OrvoMek) {
    return LogUnlisted(discovered.Address, "unknown service " + record.UUIDs.join(", "));
  }
  auto const* meta = DetectorDatabase::Find(type);
  if (!meta || meta->Uses == 0) LogUnlisted(discovered.Address, Format(u"no program takes its kind, {0}", data->EMTY));

  // A classic device is announced in the name of the classic interface, with a prefix in its path.
  // It gets no state here, since this interface does not connect it.
  auto event = std::make_shared<PeripheralDiscoveredEvt>(isClassic ? AppIdFactory::ABT_INTERFACE_ID : ID(), 0);
  auto& unit = event->Resource;
  unit.Properties.Set(Property::Path, isClassic ? "classic," + discovered.Address : discovered.Address);
  DetectorDatabase::FillResource(unit.Properties, type);
  if (isClassic) {
    unit.SerialNumber = data->SerialNumber;
    return PostMessage(std::move(event));
  }
  unit.SerialNumber = RetrieveSerialNumberForAndroid(data->SerialNumber, discovered.Address);
  auto& state = GetState(discovered.Address);
  // There may be no entry for the type: a kind that no program takes has been logged above, but
  // goes on to here.
  if (meta && meta->Protocol != ProtocolHint::Unknown) state.ProtocolHint = meta->Protocol;
  state.LastDiscovered = Context().SharedClock().Seconds();
  // A device can come back under a new address. The states of the other addresses are told the
  // serial number, so that one that belongs to the same unit can react.
  for (auto const& [address, other] : m_DeviceStates) {
    if (address != discovered.Address) other->OnSeenElsewhere(unit.SerialNumber);
  }
  // The announcement is handed to the state and not posted here, unlike that of a classic device.
  state.SendEvent(DeviceState::Event::OnPeripheralDiscovered, event);
}

void BTLEInterface::LogUnlisted(QString const& address, QString const& reason) {
  // Devices advertise again and again, so an address is logged once. When the list is full,
  // further addresses are not logged at all, which bounds both the memory and the log.
  if (m_Unlisted.contains(address) || m_Unlisted.size() >= qsizetype{MaxDevices}) return;
  m_Unlisted << address;
  Log::Warn(Module(), u"The unit at {0} is in no list: {1}", address, reason);
}

void BTLEInterface::OnLinkStarted(BTLELink& link) {
  InterfaceBase::OnLinkStarted(link);
  // The state is told after the link has started, so that whatever it does next finds the link
  // running.
  GetState(link.BTUUID).SendEvent(DeviceState::Event::LinkStarted);
}

void BTLEInterface::OnTimeout(int timerId) {
  for (auto const& [address, state] : m_DeviceStates) {
    if (state->ConnectTimer == timerId) return state->SendEvent(DeviceState::Event::ConnectTimeout);
  }
}

BTLELink* BTLEInterface::FindLink(QString const& address) const {
  auto const found = std::ranges::find(Links(), address, [](auto const& link) { return link->BTUUID; });
  return found != Links().end() ? found->get() : nullptr;
}

void BTLEInterface::SetupLink(DeviceState const& state) {
  Add(std::make_unique<BTLELink>(m_Native, Context(), state.Address, state.ProtocolHint));
}

void BTLEInterface::TearDownLink(QString const& address) {
  if (auto* const link = FindLink(address)) Remove(*link);
}

DeviceState& BTLEInterface::GetState(QString const& address) {
  auto found = m_DeviceStates.find(address);
  if (found == m_DeviceStates.end()) {
    // Makes room before the new state is added, so that the new one cannot be the one forgotten.
    // When all devices are in use none is forgotten, and the map grows past the limit.
    if (m_DeviceStates.size() >= MaxDevices) ForgetOldest();
    found = m_DeviceStates.emplace(address, std::make_unique<DeviceState>(*this, address)).first;
  }
  return *found->second;
}

// Forgets the device without a link that was seen longest ago.
void BTLEInterface::ForgetOldest() {
  auto const isInUse = [](DeviceState const& state) {
    return state.Current() != DeviceState::State::Idle && state.Current() != DeviceState::State::Offline;
  };
  // False sorts before true, so a device not in use comes first whatever its time: an idle one
  // seen at 50 is chosen before a connected one seen at 10. Among equals the earlier time wins.
  auto const oldest = std::ranges::min_element(m_DeviceStates, {}, [&](auto const& entry) {
    return std::pair(isInUse(*entry.second), entry.second->LastDiscovered);
  });
  // If even the first in this order is in use, all are, and nothing is erased.
  if (!isInUse(*oldest->second)) m_DeviceStates.erase(oldest);
}

}  // namespace Kavrel::Orvo
