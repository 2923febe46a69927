#pragma once

#include "devices/demo/DemoLink.h"
#include "devices/demo/DemoSettings.h"
#include "devices/links/InterfaceBase.h"

namespace Kavrel::Orvo {

// The link interface of the simulated devices, which let the whole system work without real ones.
class DemoInterface : public InterfaceBase<DemoLink> {
 public:
  // Without test settings there are no test devices.
  DemoInterface(InprocContext& context, DemoSettings& settings, TestSettings* testSettings = nullptr);
  ~DemoInterface() override { ShutDown(); }

  // The devices whose values programs mark as simulated.
  static constexpr std::array DemoDetectorSerials{11111, 22222, 33333, 44444, 121212, 31415};
  static constexpr bool IsDemoPoint(std::int32_t serial) {
    return serial == 11111 || serial == 22222 || serial == 55555 || serial == 66666;
  }

 private:
  void HandleMessage(MessagePtr const& message) override;
  void OnConnect(MessagePtr const& message, Connect const& connect);
  void OnLinkStarted(DemoLink& link) override;

  void Announce(ISimulatedDevice const& unit);
  void SendConnectR(Message const& connect, DemoLink const& link);

  std::vector<std::unique_ptr<ISimulatedDevice>> const m_Units;  // the n-th has the n-th link address
  std::vector<MessagePtr> m_OngoingConnects;                     // wait for the bus of their link
};

}  // namespace Kavrel::Orvo
