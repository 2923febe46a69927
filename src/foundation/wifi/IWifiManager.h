#pragma once

#include <QMap>
#include <QString>
#include <algorithm>
#include <memory>
#include <vector>

#include "foundation/NotifyPropertyChangedBase.h"

namespace Kavrel::Orvo {

enum class WifiSecurity { None = 0, WEP = 1, WPA_PSK = 2, EAP = 3 };
enum class ConnectionState { Disconnected = 0, Connected = 1 };
// How a network is shown.
enum class NetworkState { Locked = 0, Warning = 1, NotInRange = 2, Ok = 3 };
// What the Wi-Fi adapter does.
enum class DetailedState {
  IDLE = 0,
  SCANNING = 1,
  CONNECTING = 2,
  AUTHENTICATING = 3,
  OBTAINING_IPADDR = 4,
  CONNECTED = 5,
  SUSPENDED = 6,
  DISCONNECTING = 7,
  DISCONNECTED = 8,
  FAILED = 9,
  BLOCKED = 10,
  VERIFYING_POOR_LINK = 11,
  CAPTIVE_PORTAL_CHECK = 12
};

// A network that the Wi-Fi manager knows. Only the manager changes it.
class WIFINetwork : public NotifyPropertyChangedBase {
  Q_OBJECT
  NOTIFIED(Orvo::ConnectionState, ConnectionState)
  NOTIFIED(WifiSecurity, Security)
  NOTIFIED(bool, HasWarning)
  NOTIFIED(int, SignalStrength)
  NOTIFIED(int, Level)  // 0 to 4; negative: out of range
  NOTIFIED(QString, Capabilities)
  NOTIFIED(bool, IsConfigured)

 public:
  explicit WIFINetwork(QString const& ssid, QMap<QString, QString> const& details = {})
      : SSID(ssid), Details(details) {}

  QString const SSID;
  QMap<QString, QString> const Details;

  NetworkState State() const {
    if (Level() > 2) return NetworkState::NotInRange;
    if (Security() != WifiSecurity::None) return NetworkState::Locked;
    return HasWarning() ? NetworkState::Warning : NetworkState::Ok;
  }
};

// The display unit's Wi-Fi, as the settings page works with it. Main thread.
class IWifiManager : public NotifyPropertyChangedBase {
  Q_OBJECT
  NOTIFIED(bool, IsEnabled)
  Q_PROPERTY(WIFINetwork* CurrentNetwork READ CurrentNetwork NOTIFY CurrentNetworkChanged)

 public:
  virtual std::vector<std::unique_ptr<WIFINetwork>> const& Networks() const = 0;
  Event<WIFINetwork&> NetworkAdded;
  // Networks were removed, or their order has changed.
  Event<> NetworksReset;
  bool AnyConfiguredNetworks() const {
    return std::ranges::any_of(Networks(), [](auto const& network) { return network->IsConfigured(); });
  }

  virtual void AddConfiguredNetworks() {}
  virtual void SaveConfigurations() {}
  // Reads the state of the adapter again.
  virtual void UpdateWifiState() {}

  virtual void StartScan() = 0;
  virtual void StopScan() = 0;
  virtual bool IsScanning() const = 0;

  // The password is neither kept nor logged.
  virtual bool Connect(WIFINetwork& network, QString const& password) = 0;
  // Also forgets the network's configuration.
  virtual void Disconnect(WIFINetwork& network) = 0;
  virtual void DisableAll() = 0;
  virtual WIFINetwork& CreateNetwork(QString const& ssid, QString const& password, WifiSecurity security) = 0;

  // Null while not connected.
  virtual WIFINetwork* CurrentNetwork() const = 0;
  Q_SIGNAL void CurrentNetworkChanged();
  virtual DetailedState State() const = 0;
};

}  // namespace Kavrel::Orvo
