#pragma once

#include "devices/bus/manager/Bus.h"

namespace Kavrel::Orvo {

// A bus without its thread. The test plays the device's link, the bus manager and the clock.
template <std::derived_from<Bus> T>
class SteppedBus {
 public:
  static constexpr std::int32_t LinkId = 5;
  static constexpr std::int32_t Unit = 1234;

  template <class... Args>
  explicit SteppedBus(Args&&... arguments) : Bus(BusLink, std::forward<Args>(arguments)...) {
    Bus.Open();
    Bus.AddBusResource(Unit);
  }

  // From the bus manager or the link.
  void Send(MessagePtr message) {
    Bus.Post(std::move(message));
    Bus.HandleWaiting();
  }
  void Advance(double seconds) {
    Time.Advance(seconds);
    Bus.HandleWaiting();
  }

  // The next message that the bus has sent; null when there is none, or it has another type.
  template <class M = Message>
  std::shared_ptr<M const> ToLink() {
    return std::dynamic_pointer_cast<M const>(m_Link.TryTake());
  }
  template <class M = Message>
  std::shared_ptr<M const> Published() {
    return std::dynamic_pointer_cast<M const>(m_Router.TryTake());
  }

 private:
  BlockingQueue m_Router, m_Link, m_Interface;

 public:
  ManualClock Time;
  BusSettings Settings;

 private:
  InprocContext m_Context{Time};
  PairSocket m_LinkSocket = m_Context.Bind("link", m_Link);
  PairSocket m_InterfaceSocket = m_Context.Bind("interface", m_Interface);
  Orvo::BusLink const BusLink{Settings, m_Context, m_Router, m_InterfaceSocket, 1, LinkId, 0, "link"};

 public:
  T Bus;
};

}  // namespace Kavrel::Orvo
