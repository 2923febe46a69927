#pragma once

#include <deque>
#include <map>

#include "devices/services/devices/DeviceManager.h"

namespace Kavrel::Orvo {

// Polls the bus: once a second for the list of devices, and, while a program measures, for the values of every device
// in a slot, as fast as the device answers. Polling is what connects a device and keeps it connected. Battery,
// temperature and version have a read of their own, since a device may take long to answer it.
class DeviceSuperSystem {
 public:
  static constexpr char const* MODULE = "DeviceSuperSystem";

  static constexpr double ListInterval = 1;   // s
  static constexpr double ReadTimeout = 0.5;  // s until a read without an answer is sent again
  static constexpr double StateInterval = 3;  // s between the reads of battery, temperature and version

  DeviceSuperSystem(Orvo::DeviceManager& deviceManager, IMessageProxy& proxy)
      : DeviceManager(deviceManager), m_Proxy(proxy) {}

  Orvo::DeviceManager& DeviceManager;

  // What is polled: the values of the devices in slots, the list of devices, or both.
  enum class SchedulerMode { Read = 1, List = 2 };
  void Start(QFlags<SchedulerMode> mode);
  void Setup() { Start(m_Mode); }
  void Destroy();
  void StartMeasuring() { Start({SchedulerMode::List, SchedulerMode::Read}); }
  void StopMeasuring() { Start(SchedulerMode::List); }

 private:
  // The reads sent to one device.
  struct Reads {
    double Due = 0;
    std::deque<std::int32_t> Unanswered{};  // sequence numbers, the latest last
    // When the last answer came, and its values if a later read was still unanswered.
    PropertyCollection LateValues{};
    double LateTime = 0;
    double StateDue = 0;
    std::int32_t StateRead = 0;  // sequence number of the latest
  };

  void OnFrame();
  void OnMessage(Message const& message);
  void OnReadR(ReadR const& reply);
  void SendRead(IDevice const& device);
  void SendStateRead(IDevice const& device);

  IMessageProxy& m_Proxy;
  QFlags<SchedulerMode> m_Mode = SchedulerMode::List;
  double m_ListDue = 0;
  std::map<std::int32_t, Reads> m_Reads;  // by serial number
  Subscription m_Frame, m_Messages;
};

}  // namespace Kavrel::Orvo
