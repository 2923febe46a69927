#pragma once

#include <QPointer>

#include "foundation/wifi/IWifiManager.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// One row of the Wi-Fi page; in a popup, the details of its network. The first row has no network.
class WIFINetworkVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/System/WifiNetworkDetails.qml")
  NOTIFIED(bool, IsExpanded)
  Q_PROPERTY(QString SSID READ SSID CONSTANT)
  Q_PROPERTY(bool IsFake READ IsFake CONSTANT)
  Q_PROPERTY(bool IsSimulated READ IsSimulated CONSTANT)
  // Each has a `Key` and a `Value`.
  Q_PROPERTY(QVariantList Details READ Details CONSTANT)
  // A NetworkState.
  Q_PROPERTY(int State READ State NOTIFY NetworkChanged)
  Q_PROPERTY(int Level READ Level NOTIFY NetworkChanged)
  Q_PROPERTY(int SignalStrength READ SignalStrength NOTIFY NetworkChanged)
  Q_PROPERTY(QString Capabilities READ Capabilities NOTIFY NetworkChanged)
  Q_PROPERTY(bool IsSecured READ IsSecured NOTIFY NetworkChanged)
  Q_PROPERTY(bool IsConfigured READ IsConfigured NOTIFY NetworkChanged)
  Q_PROPERTY(bool IsConnected READ IsConnected NOTIFY NetworkChanged)
  Q_PROPERTY(bool InRange READ InRange NOTIFY NetworkChanged)

 public:
  explicit WIFINetworkVM(WIFINetwork* network);

  QPointer<WIFINetwork> const Network;

  QString SSID() const { return Network ? Network->SSID : QString(); }
  bool IsFake() const { return !Network; }
  bool IsSimulated() const { return Network && Network->Details.value("Type") == "demo"; }
  QVariantList Details() const;
  int State() const { return static_cast<int>(Network ? Network->State() : NetworkState::Ok); }
  int Level() const { return Network ? Network->Level() : -1; }
  int SignalStrength() const { return Network ? Network->SignalStrength() : 0; }
  QString Capabilities() const { return Network ? Network->Capabilities() : QString(); }
  bool IsSecured() const { return Network && Network->Security() != WifiSecurity::None; }
  bool IsConfigured() const { return Network && Network->IsConfigured(); }
  bool IsConnected() const { return Network && Network->ConnectionState() == ConnectionState::Connected; }
  bool InRange() const { return IsConnected() || Level() >= 0; }

  Q_SIGNAL void NetworkChanged();

 private:
  Subscription m_Changes;
};

}  // namespace Kavrel::Orvo
