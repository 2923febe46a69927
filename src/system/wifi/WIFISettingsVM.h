#pragma once

#include "gui/dialogs/sidebar/SidebarMenuVM.h"
#include "system/wifi/WIFINetworkVM.h"

namespace Kavrel::Orvo {

struct FileServices;

// The Wi-Fi page. A password is passed to the manager only, and never stored.
class WIFISettingsVM : public SideMenuItemBase {
  Q_OBJECT
  VIEW("Orvo/System/WifiSettings.qml")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Networks READ GetNetworks CONSTANT)
  Q_PROPERTY(bool WifiEnabled READ WifiEnabled NOTIFY AdapterChanged)
  Q_PROPERTY(bool IsScanning READ IsScanning NOTIFY AdapterChanged)
  // With the new state of the switch.
  COMMAND(ToggleScanCommand, [this](QVariant const& isOn) {
    if (isOn.isValid()) Switch(isOn.toBool());
  })
  COMMAND(AddNetworkCommand, [this] { AddNetwork(); })
  // These take a row.
  COMMAND(ToggleOrConnectCommand, [this](QVariant const& row) { ToggleOrConnect(row.value<WIFINetworkVM*>()); })
  COMMAND(ForgetCommand, [this](QVariant const& row) { Forget(row.value<WIFINetworkVM*>()); })
  COMMAND(DetailsCommand, [this](QVariant const& row) { ShowDetails(row.value<WIFINetworkVM*>()); })

 public:
  static constexpr char const* MODULE = "WIFISettings";

  WIFISettingsVM(IWifiManager& wifi, FileServices& services);

  QString Description() const override;
  void OnEnter() override;
  void OnExit() override;

  ObjectListModel<WIFINetworkVM> Networks;  // in the manager's order, after the row without a network
  bool WifiEnabled() const { return m_Wifi.IsEnabled(); }
  bool IsScanning() const { return m_Wifi.IsScanning(); }
  Q_SIGNAL void AdapterChanged();

 private:
  ObjectListModelBase* GetNetworks() { return &Networks; }
  void MakeRows();
  void AddRow(WIFINetwork& network);
  void CollapseAll();
  void Switch(bool isOn);
  void StartScan();
  void AddNetwork();
  void ToggleOrConnect(WIFINetworkVM* row);
  void Forget(WIFINetworkVM* row);
  void ShowDetails(WIFINetworkVM* row);

  IWifiManager& m_Wifi;
  FileServices& m_Services;
  Subscription m_NetworkAdded, m_NetworksReset;
};

}  // namespace Kavrel::Orvo
