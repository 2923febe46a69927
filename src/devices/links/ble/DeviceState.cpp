/*
 * Runs the life of one LE address as a table of transitions, which Define() fills and SendEvent()
 * drives. A successful connect passes through Idle, Connecting, CreateLink and Connected. A
 * failure on this way leads to Offline, and a later discovery leads back to Idle. The actions call
 * the host and post their answers through the owner. m_PendingConnect holds the request from the
 * host's acceptance until OnLinkStarted() or Drop() answers it.
 */
#include "devices/links/ble/DeviceState.h"

#include "devices/bus/messages/PropertyNames.h"
#include "devices/links/ble/BTLEInterface.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo {

using namespace std::chrono_literals;

// The limit for the host to connect the device, and again for the device's bus to start.
static constexpr auto ConnectionTimeout = 30s;
// So many seconds after the beginning, a connect gives way to the device's new address. Not earlier: of two devices
// with the same serial number, neither would be connected.
static constexpr double LeastConnectTime = 3;
// After a protocol failure, the device is ignored for so many seconds.
static constexpr double BanTime = 20;

DeviceState::DeviceState(BTLEInterface& owner, QString const& address) : Address(address), m_Owner(owner) {
  Define();
  m_Failed = m_FSM.Failed.Subscribe([this](auto const& error) { Log::Exception(m_Owner.Module(), error); });
  // Requests that the current state has no transition for end here, such as Disconnect in Idle or
  // Connect in Offline. They are answered with Busy, so that the requester does not wait in vain.
  m_Declined = m_FSM.Declined.Subscribe([this](State state, Event event, Machine::Argument const& argument) {
    Log::Error(m_Owner.Module(), u"{0} declined {1} in state {2}", Address, EnumName(event), EnumName(state));
    if (auto const* connect = std::get_if<ConnectPtr>(&argument))
      m_Owner.PostMessage(std::make_shared<Error>(**connect, ErrorCode::Busy, "Wrong state"));
    else if (auto const* disconnect = std::get_if<DisconnectPtr>(&argument))
      m_Owner.PostMessage(std::make_shared<Error>(**disconnect, ErrorCode::Busy, "Wrong state"));
  });
  m_FSM.Start(State::Idle);
}

void DeviceState::Define() {
  auto const post = [this](DiscoveredPtr const& discovered) { m_Owner.PostMessage(discovered); };
  auto const drop = [this] { Drop(); };
  // For events that are expected but need no action. Without an entry in the table they would be
  // declined and logged as errors.
  auto const ignore = [] {};
  // A device that the host keeps connected does not advertise, so it would never be found again.
  auto const letGo = [this] {
    Log::Warn(m_Owner.Module(), u"{0} is still held by the host, letting go", Address);
    m_Owner.m_Native.Host.DisconnectPeripheral(Address);
  };

  m_FSM.In(State::Idle).OnEntry([this] { m_BannedTime.reset(); });
  m_FSM.In(State::Idle).On(Event::OnPeripheralDiscovered).Do(post);
  // Connect itself does not leave Idle. OnConnect() asks the host first and fires Connecting only
  // if the host accepts, so after a refusal the device can be tried again at once.
  m_FSM.In(State::Idle).On(Event::Connect).Do([this](ConnectPtr const& connect) { OnConnect(connect); });
  m_FSM.In(State::Idle).On(Event::Connecting).GoTo(State::Connecting);

  m_FSM.In(State::Connecting).On(Event::Connect).Do([this](ConnectPtr const& connect) {
    m_Owner.PostMessage(std::make_shared<Error>(*connect, ErrorCode::ConnectionOngoing,
                                                Format(u"{0} at {1}", connect->Target, connect->Path)));
  });
  m_FSM.In(State::Connecting).On(Event::OnPeripheralConnected).GoTo(State::CreateLink).Do([this] {
    m_Owner.SetupLink(*this);
  });
  m_FSM.In(State::Connecting).On(Event::OnPeripheralConnectFail).GoTo(State::Offline).Do(drop);
  m_FSM.In(State::Connecting).On(Event::OnPairingRefused).GoTo(State::Offline).Do([this] {
    Drop(ErrorCode::PairingRefused);
  });

  m_FSM.In(State::CreateLink).On(Event::LinkStarted).GoTo(State::Connected).Do([this] { OnLinkStarted(); });

  for (State const state : {State::Connecting, State::CreateLink}) {
    // Leaving Connecting stops its timer and entering CreateLink starts a new one, so the second
    // phase has the full 30 s however long the first took. As the timer is stopped on exit, no
    // transition has to do it itself.
    m_FSM.In(state).OnEntry([this] { StartTimer(); }).OnExit([this] { StopTimer(); });
    m_FSM.In(state).On(Event::ConnectTimeout).GoTo(State::Offline).Do([this] { OnTimeout(); });
    m_FSM.In(state).On(Event::OnPeripheralDiscovered).Do(ignore);
    m_FSM.In(state).On(Event::OnPeripheralDisconnected).GoTo(State::Offline).Do(drop);
  }

  m_FSM.In(State::Connected).On(Event::OnPeripheralDisconnected).GoTo(State::Offline).Do(drop);
  m_FSM.In(State::Connected).On(Event::Disconnect).GoTo(State::Offline).Do([this](DisconnectPtr const& disconnect) {
    OnDisconnect(disconnect);
  });
  // The host has missed that the connection was lost, or it reports an earlier discovery late.
  m_FSM.In(State::Connected).On(Event::OnPeripheralDiscovered).GoTo(State::Idle).Do(letGo).Do(drop);

  auto const isBanned = [this] { return IsBanned(); };
  // During a ban the device stays Offline and its discoveries are swallowed. The first discovery
  // after the ban is forwarded and leads to Idle, whose entry clears m_BannedTime.
  m_FSM.In(State::Offline).On(Event::OnPeripheralDiscovered).If(isBanned).Do(ignore);
  m_FSM.In(State::Offline).On(Event::OnPeripheralDiscovered).GoTo(State::Idle).Do(post);

  // Reports can arrive after the attempt or the connection was given up. A connection that still
  // comes about is released again, and for a disconnection there is nothing left to drop.
  for (State const state : {State::Idle, State::Offline}) {
    m_FSM.In(state).On(Event::OnPeripheralConnected).Do(letGo);  // after the time-out
    m_FSM.In(state).On(Event::OnPeripheralDisconnected).Do(ignore);
  }
}

void DeviceState::OnConnect(ConnectPtr const& connect) {
  if (m_Owner.m_Native.Host.ConnectPeripheral(Address)) {
    // The request must be stored before Connecting is fired, since OnSeenElsewhere() reads it in
    // that state without a null check. The priority puts Connecting ahead of a waiting
    // OnPeripheralConnected, which Idle would answer by letting the connection go.
    m_PendingConnect = connect;
    m_ConnectTime = Now();
    m_FSM.FireWithPriority(Event::Connecting);
  } else {
    m_Owner.PostMessage(std::make_shared<Error>(*connect, ErrorCode::Busy,
                                                Format(u"Cannot connect {0}. Already connected.", connect->Target)));
  }
}

void DeviceState::OnSeenElsewhere(std::int32_t serialNumber) {
  if (Current() != State::Connecting || m_PendingConnect->Target != serialNumber) return;
  // For a connect begun at 100 s, a sighting at 102 s changes nothing. One at 103 s ends the
  // attempt like a time-out, and Drop() answers the request with ConnectionFailed.
  if (Now() >= m_ConnectTime + LeastConnectTime) SendEvent(Event::ConnectTimeout);
}

void DeviceState::OnLinkStarted() {
  // Taking the request out marks it as answered. If the device is lost later, Drop() finds none
  // and only removes the link.
  auto const connect = std::exchange(m_PendingConnect, nullptr);
  auto connected = std::make_shared<ConnectR>(connect->Id, connect->SequenceNumber);
  connected->LinkId = m_Owner.FindLink(Address)->LinkId;
  connected->Resource = {connect->Target, {{Property::Path, Address}}};
  m_Owner.PostMessage(std::move(connected));
}

void DeviceState::OnDisconnect(DisconnectPtr const& disconnect) {
  m_Owner.m_Native.Host.DisconnectPeripheral(Address);
  Drop();
  m_Owner.PostMessage(std::make_shared<DisconnectR>(disconnect->Id, disconnect->SequenceNumber));
  if (!disconnect->ProtocolFailure) return;
  Log::Debug(m_Owner.Module(), u"Banning {0} for {1} s", Address, BanTime);
  m_BannedTime = Now();
}

void DeviceState::OnTimeout() {
  Log::Warn(m_Owner.Module(), u"Connecting {0} took too long", Address);
  // In Connecting there is only an attempt to cancel, while in CreateLink the host has already
  // reported a connection. This relies on the action running before the state machine changes its
  // current state.
  if (m_FSM.Current() == State::Connecting)
    m_Owner.m_Native.Host.CancelConnectPeripheral(Address);
  else
    m_Owner.m_Native.Host.DisconnectPeripheral(Address);
  Drop();
}

// Removes the link first and then answers the pending request, if there is one. The exchange
// empties m_PendingConnect, so a second call cannot answer the same request again.
void DeviceState::Drop(ErrorCode code) {
  m_Owner.TearDownLink(Address);
  auto const connect = std::exchange(m_PendingConnect, nullptr);
  if (!connect) return;
  m_Owner.PostMessage(std::make_shared<Error>(*connect, code, Format(u"{0}:{1}", connect->Target, connect->Path)));
}

void DeviceState::StartTimer() { ConnectTimer = m_Owner.AddTimer(ConnectionTimeout); }

void DeviceState::StopTimer() {
  if (ConnectTimer) m_Owner.ClearTimer(*ConnectTimer);
  ConnectTimer.reset();
}

// A ban begun at 50 s holds up to and including 70 s. Without a ban m_BannedTime is empty and the
// result is false.
bool DeviceState::IsBanned() const { return m_BannedTime && Now() <= *m_BannedTime + BanTime; }

double DeviceState::Now() const { return m_Owner.Context().SharedClock().Seconds(); }

}  // namespace Kavrel::Orvo
