// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include "devices/links/InterfaceBase.h"
#include "devices/links/StreamLink.h"
#include "devices/links/tcp/TcpSocket.h"

namespace Kavrel::Orvo {

// A TCP connection from a device, or from a tool that behaves like one.
class TCPLink : public StreamLink {
 public:
  TCPLink(InprocContext& context, Actor& busInterface, std::shared_ptr<TcpSocket> const& client)
      : StreamLink("TCPLink", context, "inproc://" + client->EndPoints(), busInterface, client) {}
};

// Lets devices of the serial protocol connect over TCP. The application doesn't start it: there is no login, so anyone
// who reaches the port can act as a device. Other machines can reach it only when it is given an address other than
// loopback.
class TCPIPInterface : public InterfaceBase<TCPLink> {
 public:
  // Throws std::system_error when the address or the port is taken.
  explicit TCPIPInterface(InprocContext& context, QString const& address = QStringLiteral("127.0.0.1"),
                          std::uint16_t port = 5000);
  ~TCPIPInterface() override { ShutDown(); }

  std::uint16_t Port() const { return m_Listener.Port(); }
  void Start() override;
  void ShutDown() override;

 private:
  void HandleMessage(MessagePtr const& message) override;
  void Accept(std::stop_token const& stop);

  TcpListener const m_Listener;
  std::jthread m_Acceptor;
};

}  // namespace Kavrel::Orvo
