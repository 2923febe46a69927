#include "devices/bus/manager/Bus.h"

#include <algorithm>

#include "devices/bus/messages/PropertyNames.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {

Bus::Bus(char const* module, BusLink const& link) : Actor(module, link.Context), m_Link(link) {}

void Bus::Start() {
  Open();
  StartThread();
}

void Bus::Open() {
  m_Socket = Context().Connect(m_Link.Address, Queue());
  m_Link.Interface.Send(std::make_shared<LinkAvailableR>(m_Link.InterfaceId, m_Link.LinkAvailableSeqNr, LinkId()));
}

void Bus::Shutdown() {
  StopThread();
  m_Socket.Close();
}

void Bus::OnConnect(Connect const& connect) {
  auto reply = std::make_shared<ConnectR>(connect.Id, connect.SequenceNumber);
  reply->Resource.SerialNumber = connect.Target;
  reply->LinkId = LinkId();
  Publish(std::move(reply));
}

QString Bus::Path() const {
  std::lock_guard const lock(m_Mutex);
  return m_Path;
}

void Bus::SetPath(QString const& path) {
  std::lock_guard const lock(m_Mutex);
  m_Path = path;
}

bool Bus::HaveResource(std::int32_t serialNumber) const {
  std::lock_guard const lock(m_Mutex);
  return std::ranges::count(m_Resources, serialNumber) > 0;
}

void Bus::AddBusResource(std::int32_t serialNumber) {
  Log::Debug(Module(), u"Unit {0} is served over link {1}", serialNumber, LinkId());
  std::lock_guard const lock(m_Mutex);
  if (std::ranges::count(m_Resources, serialNumber) == 0) m_Resources.push_back(serialNumber);
}

void Bus::AddBusResource(Resource const& resource) {
  AddBusResource(resource.SerialNumber);
  auto discovered = std::make_shared<PeripheralDiscoveredEvt>(m_Link.InterfaceId, 0);
  discovered->Resource = resource;
  if (auto const path = Path(); !path.isEmpty()) discovered->Resource.Properties.Set(Property::Path, path);
  Publish(std::move(discovered));
}

void Bus::RemoveBusResource(std::int32_t serialNumber) {
  Log::Debug(Module(), u"Unit {0} no longer answers", serialNumber);
  {
    std::lock_guard const lock(m_Mutex);
    if (m_Resources.size() > 1) {
      std::erase(m_Resources, serialNumber);
      return Publish(std::make_shared<DisconnectedEvt>(0, 0, serialNumber));
    }
  }
  Publish(std::make_shared<ProtocolFailureEvt>(LinkId()));
}

void Bus::DisconnectAll() {
  std::lock_guard const lock(m_Mutex);
  for (auto const serialNumber : m_Resources) Publish(std::make_shared<DisconnectedEvt>(0, 0, serialNumber));
  m_Resources.clear();
}

std::vector<std::int32_t> Bus::Resources() const {
  std::lock_guard const lock(m_Mutex);
  return m_Resources;
}

std::int32_t Bus::FirstResource() const {
  std::lock_guard const lock(m_Mutex);
  return m_Resources.empty() ? -1 : m_Resources.front();
}

}  // namespace Kavrel::Orvo
