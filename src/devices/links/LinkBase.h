#pragma once

#include "devices/bus/catalogue/AppIdFactory.h"
#include "devices/bus/inproc/Actor.h"

namespace Kavrel::Orvo {

// The connection to one device. Its worker handles what the device's bus sends. It listens at its address from the
// beginning, so that the bus can connect; the interface starts it when the bus is ready, and shuts it down.
class LinkBase : public Actor {
 public:
  LinkBase(char const* module, InprocContext& context, QString const& socketAddress, ProtocolHint protocolHint)
      : Actor(module, context),
        LinkId(AppIdFactory::Next()),
        SocketAddress(socketAddress),
        ProtocolHint(protocolHint),
        m_Socket(context.Bind(socketAddress, Queue())) {}

  std::int32_t const LinkId;
  QString const SocketAddress;
  Orvo::ProtocolHint const ProtocolHint;

  virtual void Start() { StartThread(); }
  virtual void ShutDown() {
    StopThread();
    m_Socket.Close();
  }

 protected:
  // From any thread.
  void SendToBus(MessagePtr message) { m_Socket.Send(std::move(message)); }

 private:
  PairSocket m_Socket;
};

}  // namespace Kavrel::Orvo
