#pragma once

#include "devices/bus/messages/Message.h"
#include "platform/StateMachine.h"

namespace Kavrel::Orvo {

class BTLEInterface;

// Follows the LE device at one address from discovery through connecting to disconnection: decides which discoveries
// are forwarded, and answers connect and disconnect requests. Belongs to the interface's worker.
class DeviceState {
 public:
  enum class State { Idle, Connecting, CreateLink, Connected, Offline };
  enum class Event {
    Connect,
    Connecting,
    OnPeripheralDiscovered,
    OnPeripheralConnected,
    OnPeripheralConnectFail,
    OnPairingRefused,
    OnPeripheralDisconnected,
    LinkStarted,
    ConnectTimeout,
    Disconnect
  };
  using ConnectPtr = std::shared_ptr<Connect const>;
  using DisconnectPtr = std::shared_ptr<Disconnect const>;
  using DiscoveredPtr = std::shared_ptr<PeripheralDiscoveredEvt const>;
  using Machine = StateMachine<State, Event, ConnectPtr, DisconnectPtr, DiscoveredPtr>;

  DeviceState(BTLEInterface& owner, QString const& address);

  // Connect and Disconnect have their message as argument, OnPeripheralDiscovered the message to forward.
  void SendEvent(Event event, Machine::Argument const& argument = {}) { m_FSM.Fire(event, argument); }
  State Current() const { return m_FSM.Current(); }
  // A device with that serial number advertises at another address.
  void OnSeenElsewhere(std::int32_t serialNumber);

  QString const Address;
  Orvo::ProtocolHint ProtocolHint = Orvo::ProtocolHint::TarnVexa;  // as the device advertises
  double LastDiscovered = 0;                                       // seconds of the shared clock
  std::optional<int> ConnectTimer;

 private:
  void Define();
  void OnConnect(ConnectPtr const& connect);
  void OnLinkStarted();
  void OnDisconnect(DisconnectPtr const& disconnect);
  void OnTimeout();
  // The device is lost: removes its link and fails a pending connect request.
  void Drop(ErrorCode code = ErrorCode::ConnectionFailed);
  void StartTimer();
  void StopTimer();
  bool IsBanned() const;
  double Now() const;

  BTLEInterface& m_Owner;
  ConnectPtr m_PendingConnect;         // not answered yet
  double m_ConnectTime = 0;            // when it began
  std::optional<double> m_BannedTime;  // when the ban began
  Machine m_FSM;
  Subscription m_Declined, m_Failed;
};

}  // namespace Kavrel::Orvo
