#pragma once

#include <optional>

#include "devices/services/detectors/Detector.h"
#include "devices/services/devices/DeviceSlot.h"
#include "devices/services/devices/ReadingAge.h"
#include "devices/services/messages/MessageProxy.h"
#include "platform/Host.h"
#include "platform/SleepTime.h"

namespace Kavrel::Orvo {

enum class DevicePriority : std::int32_t {
  None = 0,
  Persistent = 1  // chosen devices are remembered, offered even while offline, and assigned again automatically
};

// The device settings that are stored for each program.
struct PersistentConfig {
  int CurrentFilterLevel = 0;
};
void DescribeXml(XmlTable<PersistentConfig>& xml);

// Makes the device object of a listed device; null when that fails.
using DeviceFactory = std::function<std::unique_ptr<Detector>(Resource const&)>;

// Connects the bus with the programs: keeps a device object for each device that fits one of the running program's
// slots, updates it with what the device reports, and raises events for what happens in the slots. Main thread.
class DeviceManager {
 public:
  static constexpr char const* MODULE = "DeviceManager";

  static constexpr int MaxFilterLevel = 10;

  // The facts of the running program that the manager needs.
  struct Program {
    QString ProgramName;
    int DefaultFilterLevel = 0;
    int MinimumFilterLevel = 0;
  };

  DeviceManager(IMessageProxy& proxy, ConfigManager& configManager, Host& host, DeviceFactory createDevice)
      : m_Proxy(proxy),
        m_ConfigManager(configManager),
        m_Host(host),
        m_CreateDevice(std::move(createDevice)),
        m_Frame(proxy.Frames().Frame.Subscribe([this] { ExpireReadings(); })) {}

  // Set when a program starts, before it declares its slots; empty in the main menu.
  std::optional<Program> ActiveProgram;

  // Replaces the device slots by those of a new program. The n-th new slot takes over the device of the n-th old one,
  // if it fits. Old slots and devices are kept until the following call, because a program that is ending may still use
  // them.
  void Configure(DevicePriority devicePriority, std::vector<DeviceSpecification> specifications);
  std::vector<std::unique_ptr<DeviceSlot>> const& Slots() const { return m_Slots; }
  // In the slots that are enabled.
  bool AllSlotsAssigned() const;
  // The selected devices in slot order, whatever their state.
  std::vector<IDevice*> ConnectedDevices() const;
  std::vector<IDevice*> AvailableDevices(DeviceSlot const& slot) const;
  // Ends the behaviours of all slots.
  void RestoreBehaviours();

  FrameLoop& Frames() const { return m_Proxy.Frames(); }
  TimeBetween FrameTimes;

  // Empty slots take devices automatically that were chosen before: the one that was used last at once, another one
  // only some seconds after the program was opened. Until then, the first may only not have been heard yet.
  bool AutoAssign() const { return m_AutoAssign; }
  void SetAutoAssign(bool value);
  // These come first, if they were ever connected. Slots that take remembered devices never take simulated ones.
  std::vector<std::int32_t> ExtraAutoAssign;
  bool IsInPriorityList(std::int32_t serialNumber) const;
  // Forgets that the device was chosen, and returns whether it was.
  bool RemoveFromPriorityList(std::int32_t serialNumber);
  // Takes simulated devices out of their slots, so that real ones are assigned. Slots that take no remembered devices
  // keep theirs.
  void ReleaseSimulated();

  // The host searches for devices from StartDiscovery on until all slots are connected, and as long as a list of
  // devices is open.
  void StartDiscovery();
  void StopDiscovery();
  void StartListing();
  void StopListing();
  bool IsScanning() const { return m_IsScanning; }
  Event<> IsScanningChanged;
  bool UseRadio = true;  // false: it never searches
  // Without Bluetooth only simulated devices are found.
  bool CanFindDevices() const { return m_Host.IsBluetoothEnabled(); }

  // How strongly values are smoothed, 0 to 10; stored for each program.
  int CurrentFilterLevel() const { return m_FilterLevel; }
  void SetCurrentFilterLevel(int value);

  void SetDetectorProperty(IDevice const& device, QString const& property, PropertyValue const& value,
                           std::function<void(bool)> onDone) {
    m_Proxy.SetProperty(device.SerialNumber(), property, value, std::move(onDone));
  }

  void HandleListR(ListR const& reply);
  // The selected device that the reply was for; null when there is none.
  IDevice* HandleReadR(ReadR const& reply);

  // The slots were replaced.
  Event<> ConfigurationChanged;
  Event<DeviceSlot&, IDevice*> DeviceSelected;  // null: the slot is empty now
  Event<DeviceSlot&, IDevice&> DeviceDeselected;
  Event<DeviceSlot&, std::vector<std::int32_t> const&> NewDevicesDiscovered;
  // Of selected devices. A device that is configured already counts as configured when it is selected. "Updated" also
  // comes when the newest reading has become too old; see IDevice::HasFreshReading.
  Event<IDevice&> DeviceStateChanged, DeviceConfigured, DeviceUpdated;

 private:
  struct Unit {
    Orvo::Resource Resource;  // as last listed
    bool IsDirty = false;     // its properties have changed since the slots were notified
    bool IsExamined = false;  // for the current slots; if it then has no Device, it fits none of them
    std::unique_ptr<Detector> Device{};
    std::optional<ReadingAge> Age{};  // since the device was connected
    std::vector<DeviceSlot*> MatchingSlots{};
  };

  Unit* Find(std::int32_t serialNumber);
  void UpdateAvailable();
  void Examine(Unit& unit);
  void AutoAssignDevices();
  std::vector<std::int32_t> RememberedDevices();
  void FollowTime();
  void ExpireReadings();

  void Listen(DeviceSlot& slot);
  void OnDeviceSelected(DeviceSlot& slot, IDevice* device);
  void OnDeviceDeselected(DeviceSlot& slot, IDevice& device, IDevice const* next);
  void OnDeviceStateChanged(DeviceSlot const& slot, IDevice& device);
  void OnDeviceConfigured(DeviceSlot const& slot, IDevice& device);
  bool AllSlotsConnected() const;
  bool IsSelected(IDevice const& device) const;

  void LoadFilterLevel();
  void ApplyFilterLevel(Detector& device) const;
  void Remember(IDevice const& device);
  bool AreOfTwoPairs(std::int32_t first, std::int32_t second) const;
  void LoadPriority();
  void SavePriority();

  IMessageProxy& m_Proxy;
  ConfigManager& m_ConfigManager;
  Host& m_Host;
  DeviceFactory const m_CreateDevice;

  // Seconds of frames. A late frame counts as a short one: the answers of all devices have waited, too.
  double m_Elapsed = 0;
  double m_ConfiguredAt = 0;
  // After a late frame, readings from before it may still arrive until then. Meanwhile the devices may have been moved.
  double m_OldUntil = 0;
  bool m_MayHaveMoved = false;

  std::vector<Unit> m_Units;  // in the order in which they were first listed
  std::vector<std::unique_ptr<Detector>> m_PreviousDevices;
  std::vector<std::unique_ptr<DeviceSlot>> m_Slots, m_PreviousSlots;
  std::vector<Subscription> m_Selections, m_SlotEvents;

  DevicePriority m_DevicePriority = DevicePriority::None;
  std::vector<std::int32_t> m_Priority;             // the chosen devices, for each slot the last used one first
  std::map<std::int32_t, std::int32_t> m_Partners;  // with which other device each was last used
  int m_FilterLevel = 0;
  bool m_AutoAssign = false;
  bool m_IsScanning = false;
  bool m_IsListing = false;
  Subscription m_Frame;  // made before the programs' own, or they would record old readings in their frames
};

}  // namespace Kavrel::Orvo
