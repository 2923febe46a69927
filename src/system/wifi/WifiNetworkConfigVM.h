#pragma once

#include "foundation/wifi/IWifiManager.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// Asks for the password of a listed network, or for name, security and password of one to add.
class WifiNetworkConfigVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/System/WifiNetworkConfig.qml")
  NOTIFIED_READONLY(bool, IsAdd)
  NOTIFIED(QString, SSID)
  NOTIFIED(QString, Password)
  // In the order of WifiSecurity.
  NOTIFIED_READONLY(QStringList, SecurityTypes, "None", "WEP", "WPA_PSK", "EAP")
  // An index of SecurityTypes.
  NOTIFIED(int, SecurityType)
  COMMAND(
      ConnectCommand,
      [this] {
        m_Connect(*this);
        RequestClose();
      },
      [this] { return PasswordOK() && !SSID().isEmpty(); })

 public:
  static constexpr int MinPasswordLength = 5;

  using ConnectAction = std::function<void(WifiNetworkConfigVM const&)>;

  WifiNetworkConfigVM(bool isAdd, QString ssid, WifiSecurity security, ConnectAction connectAction)
      : m_IsAdd(isAdd),
        m_SSID(std::move(ssid)),
        m_SecurityType(static_cast<int>(security)),
        m_Connect(std::move(connectAction)),
        m_Edits(
            SubscribePropertyChanged([this](NotifyPropertyChangedBase&, QLatin1StringView) { RefreshCommands(); })) {}

  WifiSecurity Security() const { return static_cast<WifiSecurity>(SecurityType()); }
  bool PasswordOK() const { return Security() == WifiSecurity::None || Password().size() >= MinPasswordLength; }

 private:
  ConnectAction const m_Connect;
  Subscription m_Edits;
};

}  // namespace Kavrel::Orvo
