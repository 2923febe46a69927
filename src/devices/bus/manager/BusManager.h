#pragma once

#include "devices/bus/manager/Bus.h"

namespace Kavrel::Orvo {

// Connects the resource manager with the buses: creates a bus for every link that an interface announces, routes each
// request to the bus of its device, and all answers and events to the resource manager. Everything reaches it through
// the one queue of its thread.
class BusManager : public Actor {
 public:
  explicit BusManager(InprocContext& context, BusSettings settings = {});
  ~BusManager() override { Shutdown(); }

  void Start() { StartThread(); }
  // The interface must be listening.
  void AddInterface(std::int32_t id, QString const& pairAddress);
  // Ends all buses; link interfaces and the resource manager may be gone already.
  void Shutdown();

 private:
  void OnMessage(MessagePtr const& message) override;

  void OnConnect(MessagePtr const& message, Connect const& connect);
  void OnRequest(MessagePtr const& message, Request const& request);
  void OnLinkAvailable(LinkAvailable const& link);
  void OnLinkUnavailable(LinkUnavailable const& link);
  void OnAddInterface(Orvo::AddInterface const& added);
  void OnPeripheralDiscovered(MessagePtr const& message);
  void OnConnected(MessagePtr const& message, ConnectR const& connected);
  void OnDisconnect(MessagePtr const& message, Disconnect const& disconnect);
  void OnProtocolFailure(ProtocolFailureEvt const& failure);

  void Publish(MessagePtr message) { m_ResourceManager.Send(std::move(message)); }
  void PublishUnavailable(Message const& request, QString const& text);

  struct LinkedBus {
    std::unique_ptr<Orvo::Bus> Bus;
    PairSocket* Interface;
  };
  LinkedBus* FindUnit(std::int32_t serialNumber);
  LinkedBus* FindLink(std::int32_t linkId);
  PairSocket* FindInterface(std::int32_t id);

  BusSettings const m_Settings;
  std::int32_t const m_AppId;
  std::int32_t m_SequenceNumber = 4;
  PairSocket m_ResourceManager;
  std::map<std::int32_t, PairSocket> m_BusInterfaces;
  std::vector<LinkedBus> m_Busses;  // in the order of their links; the first one that serves a device gets its requests
};

}  // namespace Kavrel::Orvo
