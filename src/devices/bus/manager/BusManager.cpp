#include "devices/bus/manager/BusManager.h"

#include "devices/bus/catalogue/AppIdFactory.h"
#include "devices/bus/messages/PropertyNames.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {

BusManager::BusManager(InprocContext& context, BusSettings settings)
    : Actor("BusManager", context),
      m_Settings(std::move(settings)),
      m_AppId(AppIdFactory::Next()),
      m_ResourceManager(context.Bind(InprocConfig::BusManager, Queue())) {}

void BusManager::AddInterface(std::int32_t id, QString const& pairAddress) {
  Post(std::make_shared<Orvo::AddInterface>(id, 0, pairAddress));
}

void BusManager::Shutdown() {
  StopThread();
  for (auto& linked : m_Busses) linked.Bus->Shutdown();
  m_Busses.clear();
  m_BusInterfaces.clear();
  m_ResourceManager.Close();
}

void BusManager::OnMessage(MessagePtr const& message) {
  if (auto const* connect = message->As<Connect>())
    OnConnect(message, *connect);
  else if (auto const* request = message->As<Request>())
    OnRequest(message, *request);
  else if (auto const* link = message->As<LinkAvailable>())
    OnLinkAvailable(*link);
  else if (auto const* lost = message->As<LinkUnavailable>())
    OnLinkUnavailable(*lost);
  else if (auto const* added = message->As<Orvo::AddInterface>())
    OnAddInterface(*added);
  else if (message->As<PeripheralDiscoveredEvt>())
    OnPeripheralDiscovered(message);
  else if (auto const* connected = message->As<ConnectR>())
    OnConnected(message, *connected);
  else if (auto const* disconnect = message->As<Disconnect>())
    OnDisconnect(message, *disconnect);
  else if (auto const* failure = message->As<ProtocolFailureEvt>())
    OnProtocolFailure(*failure);
  else if (message->As<Reply>() || message->As<Error>() || message->As<DisconnectedEvt>())
    Publish(message);
  // The answer to its own disconnect after a protocol failure is not forwarded.
  else if (message->As<DisconnectR>() && message->Id != m_AppId)
    Publish(message);
}

void BusManager::OnConnect(MessagePtr const& message, Connect const& connect) {
  if (auto const* linked = FindUnit(connect.Target)) {
    linked->Bus->OnConnect(connect);
  } else if (auto const* busInterface = FindInterface(connect.InterfaceId)) {
    busInterface->Send(message);
  } else {
    PublishUnavailable(connect, Format(u"BusMgrLogic::OnConnect {0}:{1}", connect.Target, connect.Path));
  }
}

void BusManager::OnRequest(MessagePtr const& message, Request const& request) {
  if (auto const* linked = FindUnit(request.Target)) return linked->Bus->Post(message);
  QStringView const format = request.As<Read>() ? u"BusMgrLogic::OnRead {0}" : u"BusMgrLogic::OnWrite {0}";
  PublishUnavailable(request, Format(format, request.Target));
}

void BusManager::OnLinkAvailable(LinkAvailable const& link) {
  auto* const busInterface = FindInterface(link.Id);
  if (!busInterface) return;
  BusLink const busLink{m_Settings,  Context(),           Queue(),         *busInterface, link.Id,
                        link.LinkId, link.SequenceNumber, link.PairAddress};
  auto bus = MakeBus(link.Hint, busLink);
  bus->Start();
  m_Busses.push_back({std::move(bus), busInterface});
}

void BusManager::OnLinkUnavailable(LinkUnavailable const& link) {
  auto const* const busInterface = FindInterface(link.Id);
  if (!busInterface) return Log::Error(Module(), u"OnLinkUnavailable: unknown interface id: {0}", link.Id);
  auto* const linked = FindLink(link.LinkId);
  if (!linked) {
    Log::Error(Module(), u"OnLinkUnavailable: unknown link id: {0}", link.LinkId);
    return busInterface->Send(std::make_shared<Error>(link.Id, link.SequenceNumber));
  }
  Log::Debug(Module(), u"OnLinkUnavailable: shutting down link {0}", link.LinkId);
  linked->Bus->Shutdown();
  linked->Bus->DisconnectAll();
  m_Busses.erase(m_Busses.begin() + (linked - m_Busses.data()));
  busInterface->Send(std::make_shared<LinkUnavailableR>(link.Id, link.SequenceNumber));
}

void BusManager::OnAddInterface(Orvo::AddInterface const& added) {
  if (FindInterface(added.Id)) return Log::Error(Module(), u"OnAddInterface: Error Duplicate id: {0}", added.Id);
  Log::Debug(Module(), u"OnAddInterface: Adding if with id {0} and address {1}", added.Id, added.PairAddress);
  auto busInterface = Context().Connect(added.PairAddress, Queue());
  busInterface.Send(std::make_shared<InterfaceAddedEv>(added.Id, 0));
  m_BusInterfaces.emplace(added.Id, std::move(busInterface));
}

void BusManager::OnPeripheralDiscovered(MessagePtr const& message) {
  if (FindInterface(message->Id))
    Publish(message);
  else
    Log::Error(Module(), u"OnPeripheralDiscoveredEvt, unknown ID");
}

void BusManager::OnConnected(MessagePtr const& message, ConnectR const& connected) {
  auto const* const linked = FindLink(connected.LinkId);
  if (!linked) return Log::Error(Module(), u"OnConnectR, unknown LinkId in message");
  auto const& unit = connected.Resource;
  if (auto const* path = unit.TryGetValue(Property::Path)) linked->Bus->SetPath(path->UnboxString());
  linked->Bus->AddBusResource(unit.SerialNumber);
  Publish(message);
}

void BusManager::OnDisconnect(MessagePtr const& message, Disconnect const& disconnect) {
  if (auto const* linked = FindUnit(disconnect.Target)) return linked->Interface->Send(message);
  PublishUnavailable(disconnect, Format(u"BusMgrLogic::OnDisconnect {0}", disconnect.Target));
}

void BusManager::OnProtocolFailure(ProtocolFailureEvt const& failure) {
  Log::Debug(Module(), u"OnProtocolFailure: {0}", failure.Id);
  auto const* const linked = FindLink(failure.Id);
  if (!linked) return Log::Error(Module(), u"got a ProtocolFailureEvt({0}) but no bus", failure.Id);
  auto disconnect = std::make_shared<Disconnect>(m_AppId, m_SequenceNumber++);
  disconnect->ProtocolFailure = true;
  disconnect->Path = linked->Bus->Path();
  linked->Interface->Send(std::move(disconnect));
}

void BusManager::PublishUnavailable(Message const& request, QString const& text) {
  Log::Debug(Module(), u"Bus not found: {0}", text);
  Publish(std::make_shared<Error>(request, ErrorCode::ResourceUnavailable, text));
}

BusManager::LinkedBus* BusManager::FindUnit(std::int32_t serialNumber) {
  auto const found = std::ranges::find_if(m_Busses, [=](auto const& l) { return l.Bus->HaveResource(serialNumber); });
  return found != m_Busses.end() ? &*found : nullptr;
}

BusManager::LinkedBus* BusManager::FindLink(std::int32_t linkId) {
  auto const found = std::ranges::find_if(m_Busses, [=](auto const& l) { return l.Bus->LinkId() == linkId; });
  return found != m_Busses.end() ? &*found : nullptr;
}

PairSocket* BusManager::FindInterface(std::int32_t id) {
  auto const found = m_BusInterfaces.find(id);
  return found != m_BusInterfaces.end() ? &found->second : nullptr;
}

}  // namespace Kavrel::Orvo
