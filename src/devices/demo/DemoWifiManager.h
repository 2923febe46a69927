#pragma once

#include <random>

#include "foundation/wifi/IWifiManager.h"
#include "platform/FrameLoop.h"

namespace Kavrel::Orvo {

// Simulates networks, which appear and change their signal at random while Wi-Fi is enabled. Does not use the real
// Wi-Fi.
class DemoWifiManager : public IWifiManager {
 public:
  static constexpr std::size_t MaxInventedNetworks = 20;

  explicit DemoWifiManager(FrameLoop& frames);

  std::vector<std::unique_ptr<WIFINetwork>> const& Networks() const override { return m_Networks; }
  void StartScan() override { m_IsScanning = true; }
  void StopScan() override { m_IsScanning = false; }
  bool IsScanning() const override { return m_IsScanning; }
  bool Connect(WIFINetwork& network, QString const& password) override;
  void Disconnect(WIFINetwork& network) override;
  void DisableAll() override;
  WIFINetwork& CreateNetwork(QString const& ssid, QString const& password, WifiSecurity security) override;
  WIFINetwork* CurrentNetwork() const override { return m_CurrentNetwork; }
  DetailedState State() const override { return m_CurrentNetwork ? DetailedState::CONNECTED : DetailedState::IDLE; }

 private:
  void Update();
  void InventNetwork();
  WIFINetwork& Add(std::unique_ptr<WIFINetwork> network);
  void SetCurrentNetwork(WIFINetwork* network) { SetField(m_CurrentNetwork, network, "CurrentNetwork"); }

  FrameLoop const& m_Frames;
  double const m_Start;
  std::mt19937 m_Random;
  std::vector<std::unique_ptr<WIFINetwork>> m_Networks;
  WIFINetwork* m_CurrentNetwork = nullptr;
  bool m_IsScanning = false;
  bool m_IsNextConnected = false;
  Subscription m_Frame;
};

}  // namespace Kavrel::Orvo
