#include "devices/demo/DemoWifiManager.h"

#include "foundation/Log.h"

namespace Kavrel::Orvo {
namespace {

constexpr double ChangesPerFrame = 0.01;

// By WifiSecurity.
constexpr char const* Capabilities[] = {"[ESS]", "[WEP]", "[WPA-PSK-CCMP][WPA2-PSK-CCMP][ESS]", "[WPA2-EAP-CCMP][ESS]"};

std::unique_ptr<WIFINetwork> MakeNetwork(QString const& ssid, WifiSecurity security) {
  auto network = std::make_unique<WIFINetwork>(ssid, QMap<QString, QString>{{"SSID", ssid}, {"Type", "demo"}});
  network->SetSecurity(security);
  return network;
}

}  // namespace

DemoWifiManager::DemoWifiManager(FrameLoop& frames) : m_Frames(frames), m_Start(frames.Time()) {
  m_Frame = frames.Frame.Subscribe([this] { Update(); });
}

void DemoWifiManager::Update() {
  if (!IsEnabled()) return;
  std::bernoulli_distribution isDue(ChangesPerFrame);
  if (isDue(m_Random) && m_Networks.size() < MaxInventedNetworks) InventNetwork();
  if (isDue(m_Random)) {
    for (auto const& network : m_Networks) network->SetLevel((network->Level() + 1) % 5);
  }
}

void DemoWifiManager::InventNetwork() {
  m_IsNextConnected = !m_IsNextConnected;
  int const security = std::uniform_int_distribution(0, 3)(m_Random);
  auto network = MakeNetwork(Format(u"SSID-{0:F2}", m_Frames.Time() - m_Start), static_cast<WifiSecurity>(security));
  network->SetCapabilities(Capabilities[security]);
  network->SetConnectionState(m_IsNextConnected ? ConnectionState::Connected : ConnectionState::Disconnected);
  network->SetLevel(static_cast<int>(m_Networks.size() % 5));
  Add(std::move(network));
}

WIFINetwork& DemoWifiManager::Add(std::unique_ptr<WIFINetwork> network) {
  auto& added = *m_Networks.emplace_back(std::move(network));
  NetworkAdded(added);
  return added;
}

bool DemoWifiManager::Connect(WIFINetwork& network, QString const&) {
  Log::Debug(Log::EngineModule, u"connect({0})", network.SSID);
  DisableAll();
  SetCurrentNetwork(&network);
  network.SetIsConfigured(true);
  network.SetConnectionState(ConnectionState::Connected);
  return true;
}

void DemoWifiManager::Disconnect(WIFINetwork& network) {
  if (m_CurrentNetwork == &network) SetCurrentNetwork(nullptr);
  network.SetIsConfigured(false);
  network.SetConnectionState(ConnectionState::Disconnected);
}

void DemoWifiManager::DisableAll() {
  SetCurrentNetwork(nullptr);
  for (auto const& network : m_Networks) network->SetConnectionState(ConnectionState::Disconnected);
}

WIFINetwork& DemoWifiManager::CreateNetwork(QString const& ssid, QString const&, WifiSecurity security) {
  return Add(MakeNetwork(ssid, security));
}

}  // namespace Kavrel::Orvo
