#pragma once

#include "devices/demo/ISimulatedDevice.h"
#include "devices/links/LinkBase.h"

namespace Kavrel::Orvo {

// The connection to one simulated device: answers the requests that the device's bus passes on.
class DemoLink : public LinkBase {
 public:
  // How long a detector measures before it answers.
  static constexpr std::chrono::milliseconds MeasuringTime{50};

  DemoLink(InprocContext& context, QString const& socketAddress, ISimulatedDevice& unit)
      : LinkBase("DemoLink", context, socketAddress, Orvo::ProtocolHint::Raw), m_Unit(unit) {}
  ~DemoLink() override { ShutDown(); }

  void Start() override {
    LinkBase::Start();
    m_IsOnline = true;
  }
  // Whether its bus is ready. For the interface's thread only.
  bool IsOnline() const { return m_IsOnline; }
  ISimulatedDevice const& Unit() const { return m_Unit; }

 private:
  void OnMessage(MessagePtr const& message) override;
  void OnTimeout(int timerId) override;

  std::shared_ptr<Message> Answer(Request const& request);
  std::shared_ptr<Message> ReadResponse(Read const& read);
  std::shared_ptr<Message> WriteResponse(Write const& write);
  bool AnswersAtOnce() const;

  ISimulatedDevice& m_Unit;
  bool m_IsOnline = false;
  std::map<int, MessagePtr> m_Measuring;  // pending answers by the timer that releases them
};

}  // namespace Kavrel::Orvo
