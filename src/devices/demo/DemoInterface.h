#pragma once

#include "devices/demo/DemoLink.h"
#include "devices/demo/DemoSettings.h"
#include "devices/links/InterfaceBase.h"

namespace Kavrel::Orvo {

// The link interface of the simulated devices, which let the whole system work without real ones. The settings say
// which of them is out of reach, and how long they take to connect.
class DemoInterface : public InterfaceBase<DemoLink> {
 public:
  // Without test settings there are no test devices.
  DemoInterface(InprocContext& context, DemoSettings& settings, TestSettings* testSettings = nullptr);
  ~DemoInterface() override { ShutDown(); }

  // A link is lost after so many seconds without its device.
  static constexpr double LossTime = 1;

  // Shaft measurements of these count as simulated when their detectors are ranked.
  static constexpr std::array DemoDetectorSerials{11111, 22222, 33333, 44444, 121212, 31415};
  static constexpr bool IsDemoPoint(std::int32_t serial) {
    return serial == 11111 || serial == 22222 || serial == 55555 || serial == 66666;
  }

 private:
  void HandleMessage(MessagePtr const& message) override;
  void OnTimeout(int timerId) override;
  void OnConnect(MessagePtr const& message, Connect const& connect);
  void OnLinkStarted(DemoLink& link) override;

  // Removes or sets up the device's link.
  void Follow(ISimulatedDevice& unit, double now);
  void Announce(ISimulatedDevice const& unit);
  DemoLink* FindLink(ISimulatedDevice const& unit) const;
  void SendConnectR(Message const& connect, DemoLink const& link);

  struct OngoingConnect {
    MessagePtr Request;
    ISimulatedDevice const* Unit;
    double Since;  // s
  };

  DemoSettings const& m_Settings;
  std::vector<std::unique_ptr<ISimulatedDevice>> const m_Units;
  std::map<ISimulatedDevice const*, double> m_LostSince;  // the devices that are out of reach
  std::vector<OngoingConnect> m_OngoingConnects;          // wait for their time, then for the bus of their link
};

}  // namespace Kavrel::Orvo
