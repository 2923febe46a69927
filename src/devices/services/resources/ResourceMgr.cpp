#include "devices/services/resources/ResourceMgr.h"

#include "devices/bus/catalogue/AppIdFactory.h"
#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/resources/StoredResource.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {
namespace {

constexpr char const* StorageId = "ResourceManagerPersistentData";
constexpr std::size_t MaxStoredUnits = 50;

}  // namespace

ResourceMgr::ResourceMgr(InprocContext& context, ConfigManager& configManager)
    : Actor("ResourceMgr", context),
      m_ConfigManager(configManager),
      m_Application(context.Bind(InprocConfig::ResourceManager, Queue())),
      m_BusManager(context.Connect(InprocConfig::BusManager, Queue())),
      m_SequenceNumber(static_cast<std::uint32_t>(AppIdFactory::Next())) {
  Load();
  AddTimer(SweepInterval);
}

void ResourceMgr::OnMessage(MessagePtr const& message) {
  if (auto const* discovered = message->As<PeripheralDiscoveredEvt>())
    OnPeripheralDiscovered(*discovered);
  else if (auto const* connected = message->As<ConnectR>())
    OnConnected(*connected);
  else if (auto const* list = message->As<List>())
    OnList(*list);
  else if (auto const* request = message->As<Request>())
    OnRequest(message, *request);
  else if (message->As<Reply>())
    OnResponse(*message);
  else if (auto const* disconnected = message->As<DisconnectedEvt>())
    OnDisconnected(*disconnected);
  else if (auto const* error = message->As<Error>())
    OnError(*error);
  else if (auto const* reply = message->As<DisconnectR>())
    OnDisconnectR(*reply);
}

// Returns whether a property has changed. Ignores the properties that only the resource manager sets.
bool ResourceMgr::Unit::Update(PropertyCollection const& properties) {
  bool isChanged = false;
  for (auto const& [name, value] : properties) {
    if (name == Property::ConnectionState || name == SystemProperies::ConnectCount) continue;
    auto const* known = ResourceData.TryGetValue(name);
    if (known && *known == value) continue;
    ResourceData.Properties.Set(name, value);
    isChanged = true;
  }
  return isChanged;
}

bool ResourceMgr::Unit::IsLinked() const {
  return State == ResourceState::Connecting || State == ResourceState::Connected ||
         State == ResourceState::Disconnecting;
}

Resource ResourceMgr::Unit::Published() const {
  Resource resource = ResourceData;
  resource.Properties.Set(Property::ConnectionState, static_cast<std::int32_t>(State));
  resource.Properties.Set(SystemProperies::ConnectCount, ConnectCount);
  return resource;
}

void ResourceMgr::OnPeripheralDiscovered(PeripheralDiscoveredEvt const& discovered) {
  auto* unit = Find(discovered.Resource.SerialNumber);
  if (!unit) {
    if (m_Units.size() >= MaxUnits) ForgetOldest();
    unit = &m_Units.emplace_back(Unit{{discovered.Resource.SerialNumber, {}}, discovered.Id});
    unit->Update(discovered.Resource.Properties);
    unit->State = ResourceState::Available;
    unit->LastPeripheralDiscovered = Now();
    if (unit->ResourceData.IsDemo()) return;
    return Log::Info(Module(), u"Found: Serial = {0}, Type = {1}", discovered.Resource.SerialNumber,
                     unit->ResourceData.UnitTypeName());
  }
  auto properties = discovered.Resource.Properties;
  bool isChanged = false;
  if (unit->IsLinked()) {
    // The path by which it was connected is needed to disconnect it.
    properties.Remove(Property::Path);
  } else {
    isChanged = std::exchange(unit->InterfaceId, discovered.Id) != discovered.Id;
  }
  isChanged |= unit->Update(properties);
  unit->LastPeripheralDiscovered = Now();
  if (!unit->IsLinked() && Now() >= unit->NextConnect) unit->State = ResourceState::Available;
  if (isChanged && unit->ConnectCount > 0) Save();
}

void ResourceMgr::OnConnected(ConnectR const& connected) {
  auto* const unit = Find(connected.Resource.SerialNumber);
  if (!unit)
    return Log::Debug(Module(), u"OnConnected : Resource not found Serial = {0}", connected.Resource.SerialNumber);
  unit->OutgoingMessages.erase(connected.SequenceNumber);
  unit->Update(connected.Resource.Properties);
  unit->State = ResourceState::Connected;
  unit->FailedConnects = 0;
  // The requester may have stopped polling during the connect; the device must not stay connected for ever.
  if (!unit->LastRead) unit->LastRead = Now();
  Log::Info(Module(), u"Connected serial = {0}", connected.Resource.SerialNumber);
  if (++unit->ConnectCount == 1) Save();
}

void ResourceMgr::OnList(List const& list) {
  auto reply = std::make_shared<ListR>(list.Id, list.SequenceNumber);
  for (auto const& unit : m_Units) reply->Resources.push_back(unit.Published());
  m_Application.Send(std::move(reply));
}

void ResourceMgr::OnRequest(MessagePtr const& message, Request const& request) {
  auto* const unit = Find(request.Target);
  if (unit) unit->LastRead = Now();
  if (unit && unit->State == ResourceState::Connected) return SendToBus(*unit, message->Clone(), message);
  if (unit && unit->State == ResourceState::Available) SendConnect(*unit);
  if (request.As<Write>()) AnswerUnavailable(request);
}

void ResourceMgr::OnResponse(Message const& response) {
  auto const [unit, request] = TakeOutgoing(response);
  if (!unit) return Log::Debug(Module(), u"OnResponse : Resource not found, SeqNr = {0}", response.SequenceNumber);
  auto answer = response.Clone();
  if (auto* const read = dynamic_cast<ReadR*>(answer.get())) {
    read->Values.Set(Property::ConnectionState, static_cast<std::int32_t>(unit->State));
  }
  Answer(*request, std::move(answer));
}

void ResourceMgr::OnDisconnected(DisconnectedEvt const& disconnected) {
  auto* const unit = Find(disconnected.Resource);
  if (!unit) return;
  unit->State = ResourceState::Discovered;
  unit->LastRead.reset();
  // The device will not answer these requests. A connect or disconnect still gets its own answer.
  std::erase_if(unit->OutgoingMessages, [&](auto const& outgoing) {
    auto const& request = *outgoing.second;
    if (!request.template As<Request>()) return false;
    AnswerUnavailable(request);
    return true;
  });
}

void ResourceMgr::OnError(Error const& error) {
  auto const [unit, message] = TakeOutgoing(error);
  // The request was answered when the device was lost.
  if (!unit) return Log::Debug(Module(), u"Error Message unhandled {0}:{1}", EnumName(error.Code), error.Text);
  if (message->As<Request>()) return Answer(*message, error.Clone());
  bool const isConnect = message->As<Connect>() != nullptr;
  Log::Info(Module(), u"{0} failed for {1}: {2} {3}", isConnect ? "Connect" : "Disconnect",
            unit->ResourceData.SerialNumber, EnumName(error.Code), error.Text);
  // An earlier connect may have succeeded in the meantime.
  if (isConnect && unit->State == ResourceState::Connected) return;
  unit->State = ResourceState::Discovered;
  if (isConnect) {
    bool const isPairing = error.Code == ErrorCode::PairingRefused;
    if (isPairing) {
      unit->State = ResourceState::PairingRefused;
      Log::Warn(Module(), u"Unit {0} asks to be paired, and that was refused or nobody answered it",
                unit->ResourceData.SerialNumber);
    }
    double const pause = std::ldexp(FirstPause, std::min(unit->FailedConnects++, 10));
    unit->NextConnect = Now() + std::min(pause, isPairing ? MaxPairingPause : MaxPause);
  }
  unit->LastRead.reset();
}

void ResourceMgr::OnDisconnectR(DisconnectR const& reply) {
  auto const [unit, message] = TakeOutgoing(reply);
  if (!unit) return Log::Error(Module(), u"Disconnect Message unhandled, SeqNr = {0}", reply.SequenceNumber);
  if (unit->State != ResourceState::Disconnecting) return;
  Log::Info(Module(), u"Resource is now disconnected {0}", unit->ResourceData.SerialNumber);
  unit->State = ResourceState::Discovered;
}

void ResourceMgr::OnTimeout(int) {
  AddTimer(SweepInterval);
  double const now = Now();
  for (auto& unit : m_Units) {
    if (unit.ResourceData.IsDemo() || unit.ResourceData.IsTest()) continue;
    if (unit.LastRead && now - *unit.LastRead > ReadTimeout && unit.IsLinked()) DoDisconnect(unit);
    bool const isSeen = unit.State == ResourceState::Available || unit.State == ResourceState::PairingRefused;
    if (isSeen && now - *unit.LastPeripheralDiscovered > PeripheralDiscoveredTimeout) {
      unit.State = ResourceState::Discovered;
    }
    bool const isMissed =
        unit.State == ResourceState::Discovered && unit.LastRead && now - *unit.LastRead < ReadTimeout;
    unit.MissedSweeps = isMissed ? unit.MissedSweeps + 1 : 0;
    if (unit.MissedSweeps == SweepsToMiss) {
      Log::Warn(Module(), u"Unit {0} is not heard: it is off, out of reach, or connected to another display unit",
                unit.ResourceData.SerialNumber);
    }
  }
}

void ResourceMgr::SendConnect(Unit& unit) {
  auto const serialNumber = unit.ResourceData.SerialNumber;
  auto connect = std::make_shared<Connect>(AppID, 0, serialNumber);
  connect->InterfaceId = unit.InterfaceId;
  if (auto const* path = unit.ResourceData.TryGetValue(Property::Path))
    connect->Path = path->ToString();
  else
    Log::Error(Module(), u"Could not connect! Missing Path? Serial = {0}", serialNumber);
  Log::Info(Module(), u"Connecting: Serial = {0}, Type = {1}, at {2}", serialNumber, unit.ResourceData.UnitTypeName(),
            connect->Path);
  unit.State = ResourceState::Connecting;
  SendToBus(unit, connect, connect);
}

void ResourceMgr::DoDisconnect(Unit& unit) {
  if (unit.State == ResourceState::Disconnecting) return;
  Log::Info(Module(), u"Disconnecting {0}", unit.ResourceData.SerialNumber);
  auto disconnect = std::make_shared<Disconnect>(AppID, 0);
  disconnect->Target = unit.ResourceData.SerialNumber;
  if (auto const* path = unit.ResourceData.TryGetValue(Property::Path)) disconnect->Path = path->ToString();
  unit.LastRead.reset();
  unit.State = ResourceState::Disconnecting;
  SendToBus(unit, disconnect, disconnect);
}

// Sends the message with a new sequence number, and stores `outgoing` under that number until the answer comes.
void ResourceMgr::SendToBus(Unit& unit, std::shared_ptr<Message> message, MessagePtr outgoing) {
  message->Id = AppID;
  message->SequenceNumber = static_cast<std::int32_t>(m_SequenceNumber++);
  unit.OutgoingMessages[message->SequenceNumber] = std::move(outgoing);
  m_BusManager.Send(std::move(message));
}

void ResourceMgr::Answer(Message const& request, std::shared_ptr<Message> answer) {
  answer->Id = request.Id;
  answer->SequenceNumber = request.SequenceNumber;
  m_Application.Send(std::move(answer));
}

void ResourceMgr::AnswerUnavailable(Message const& request) {
  m_Application.Send(std::make_shared<Error>(request, ErrorCode::ResourceUnavailable, "The unit is not connected"));
}

ResourceMgr::Unit* ResourceMgr::Find(std::int32_t serialNumber) {
  auto const found =
      std::ranges::find(m_Units, serialNumber, [](Unit const& unit) { return unit.ResourceData.SerialNumber; });
  return found != m_Units.end() ? &*found : nullptr;
}

void ResourceMgr::ForgetOldest() {
  auto const isKept = [](Unit const& unit) {
    return unit.ConnectCount > 0 || unit.IsLinked() || unit.ResourceData.IsDemo() || unit.ResourceData.IsTest();
  };
  auto const oldest = std::ranges::min_element(
      m_Units, {}, [&](Unit const& unit) { return std::pair(isKept(unit), unit.LastPeripheralDiscovered); });
  if (!isKept(*oldest)) m_Units.erase(oldest);
}

std::pair<ResourceMgr::Unit*, MessagePtr> ResourceMgr::TakeOutgoing(Message const& answer) {
  for (auto& unit : m_Units) {
    if (auto const entry = unit.OutgoingMessages.extract(answer.SequenceNumber)) return {&unit, entry.mapped()};
  }
  return {};
}

void ResourceMgr::Load() {
  for (auto const& stored : m_ConfigManager.LoadConfig<std::vector<StoredResource>>(StorageId)) {
    Unit unit{{stored.SerialNumber, FromStored(stored.Properties)}, stored.InterfaceId, stored.ConnectCount};
    auto const* laser = unit.ResourceData.TryGetValue(Property::LaserType);
    if (laser && laser->ToString() == u"Point") unit.ResourceData.Properties.Set(Property::LaserType, "PointDualAxis");
    m_Units.push_back(std::move(unit));
  }
}

void ResourceMgr::Save() {
  std::vector<Unit const*> units;
  for (auto const& unit : m_Units) {
    if (unit.ConnectCount > 0) units.push_back(&unit);
  }
  std::ranges::stable_sort(units, std::greater(), [](Unit const* unit) { return unit->LastRead; });
  if (units.size() > MaxStoredUnits) units.resize(MaxStoredUnits);

  std::vector<StoredResource> stored;
  for (auto const* unit : units) {
    stored.push_back({unit->ResourceData.SerialNumber, unit->InterfaceId, unit->ConnectCount,
                      ToStored(unit->ResourceData.Properties)});
  }
  m_ConfigManager.SaveConfig(StorageId, stored);
}

}  // namespace Kavrel::Orvo
