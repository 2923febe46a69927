#pragma once

#include "devices/bus/messages/Message.h"
#include "platform/StateMachine.h"

namespace Kavrel::Orvo {

class BTLEInterface;

// Follows the LE unit at one address from its discovery through connecting to its loss: decides which discoveries are
// told to others, and answers who connects or disconnects the unit. Belongs to the interface's worker.
class DeviceState {
 public:
  enum class State { Idle, Connecting, CreateLink, Connected, Offline };
  enum class Event {
    Connect,
    Connecting,
    OnPeripheralDiscovered,
    OnPeripheralConnected,
    OnPeripheralConnectFail,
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

  // The events named like a message carry it, and a discovery carries what others are to be told.
  void SendEvent(Event event, Machine::Argument const& argument = {}) { m_FSM.Fire(event, argument); }
  State Current() const { return m_FSM.Current(); }

  QString const Address;
  Orvo::ProtocolHint ProtocolHint = Orvo::ProtocolHint::TarnVexa;  // as the unit advertises
  double LastDiscovered = 0;                                       // seconds of the shared clock
  std::optional<int> ConnectTimer;

 private:
  void Define();
  void OnConnect(ConnectPtr const& connect);
  void OnLinkStarted();
  void OnDisconnect(DisconnectPtr const& disconnect);
  void OnTimeout();
  // The unit is gone: so is its link, and who waits for the connection hears of it.
  void Drop();
  void StartTimer();
  void StopTimer();
  bool IsBanned() const;
  double Now() const;

  BTLEInterface& m_Owner;
  ConnectPtr m_PendingConnect;         // not answered yet
  std::optional<double> m_BannedTime;  // when the ban began
  Machine m_FSM;
  Subscription m_Declined, m_Failed;
};

}  // namespace Kavrel::Orvo
