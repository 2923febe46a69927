// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include "platform/Host.h"

namespace Kavrel::Orvo {

// A socket of the operating system, closed with its owner.
class TcpDescriptor {
 public:
  explicit TcpDescriptor(int value) : Value(value) {}
  ~TcpDescriptor();
  TcpDescriptor(TcpDescriptor const&) = delete;
  TcpDescriptor& operator=(TcpDescriptor const&) = delete;

  // Ends a call that is waiting for the socket. From any thread.
  void ShutDown() const;

  int const Value;
};

// One end of an open TCP connection.
class TcpSocket : public HostSocket {
 public:
  explicit TcpSocket(int descriptor) : m_Descriptor(descriptor) {}

  bool Connect() override { return true; }  // already connected
  void Close() override { m_Descriptor.ShutDown(); }
  std::optional<QByteArray> Read(qsizetype size) override;
  bool Write(QByteArray const& data) override;

  // "10.0.0.2:5000-10.0.0.5:50000": this end and the other.
  QString EndPoints() const;

 private:
  TcpDescriptor const m_Descriptor;
};

class TcpListener {
 public:
  // At an IPv4 address of this machine; port 0 takes a free one. Throws std::system_error when that is not possible.
  TcpListener(QString const& address, std::uint16_t port);

  std::uint16_t Port() const;
  // Waits for the next connection; null when there was an error or the listener is closed.
  std::shared_ptr<TcpSocket> Accept() const;
  void Close() const { m_Descriptor.ShutDown(); }

 private:
  TcpDescriptor const m_Descriptor;
};

}  // namespace Kavrel::Orvo
