#pragma once

#include "devices/links/InterfaceBase.h"
#include "devices/links/ble/BTLELink.h"
#include "devices/links/ble/DeviceState.h"

namespace Kavrel::Orvo {

enum class DetectorTypes : std::int32_t;

// Finds measuring devices by their Bluetooth LE advertising, connects them and keeps a link to each.
class BTLEInterface : public InterfaceBase<BTLELink> {
 public:
  BTLEInterface(InprocContext& context, Host& host);
  ~BTLEInterface() override { ShutDown(); }

  void Start() override;
  void ShutDown() override;
  // For developers: announces a device as if it had advertised. It has no path, so it cannot be connected.
  void InjectTestDetector(DetectorTypes type, std::int32_t serialNumber, bool isTest);

 private:
  friend DeviceState;

  void HandleMessage(MessagePtr const& message) override;
  void OnLinkStarted(BTLELink& link) override;
  void OnTimeout(int timerId) override;

  void OnConnect(std::shared_ptr<Connect const> const& connect);
  void OnDisconnect(std::shared_ptr<Disconnect const> const& disconnect);
  void OnPeripheralDiscovered(PeripheralDiscovered const& discovered);
  void OnPeripheralEvent(PeripheralEvent const& event);
  // Logs once that a device of ours is in no list.
  void LogUnlisted(QString const& address, QString const& reason);

  // Null when there is no link to the address.
  BTLELink* FindLink(QString const& address) const;
  void SetupLink(DeviceState const& state);
  void TearDownLink(QString const& address);

  // Creates the state of a new address.
  DeviceState& GetState(QString const& address);
  void ForgetOldest();

  NativeInterface m_Native;
  std::map<QString, std::unique_ptr<DeviceState>> m_DeviceStates;  // by address
  QStringList m_Unlisted;                                          // their addresses
};

}  // namespace Kavrel::Orvo
