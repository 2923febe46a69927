/*
 * Wraps IPv4 stream sockets for the TCP interface. A listener hands each accepted descriptor to a
 * TcpSocket, which owns it until it is destroyed. Reads and writes block; closing either class
 * only shuts the connection down, which wakes a waiting thread, while the destructor releases the
 * descriptor.
 */
#include "devices/links/tcp/TcpSocket.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <system_error>

namespace Kavrel::Orvo {
namespace {

constexpr int Backlog = 2;

// The address of this end (getsockname) or of the other (getpeername).
sockaddr_in Name(TcpDescriptor const& descriptor, int (*getName)(int, sockaddr*, socklen_t*)) {
  sockaddr_in name{};
  socklen_t size = sizeof(name);
  getName(descriptor.Value, reinterpret_cast<sockaddr*>(&name), &size);
  return name;
}

QString Text(sockaddr_in const& name) {
  char address[INET_ADDRSTRLEN] = "";
  inet_ntop(AF_INET, &name.sin_addr, address, sizeof(address));
  return QStringLiteral("%1:%2").arg(QLatin1String(address)).arg(ntohs(name.sin_port));
}

}  // namespace

TcpDescriptor::~TcpDescriptor() {
  if (Value >= 0) close(Value);
}

// The number stays reserved until the destructor runs. With close, the system could give it to
// another socket while a thread still uses it here.
void TcpDescriptor::ShutDown() const { shutdown(Value, SHUT_RDWR); }

std::optional<QByteArray> TcpSocket::Read(qsizetype size) {
  QByteArray data(size, Qt::Uninitialized);
  auto const count = recv(m_Descriptor.Value, data.data(), static_cast<std::size_t>(size), 0);
  // Zero means that the other end has closed the connection; it ends reading just as an error
  // does.
  if (count <= 0) return std::nullopt;
  data.truncate(count);
  return data;
}

bool TcpSocket::Write(QByteArray const& data) {
  for (QByteArrayView rest = data; !rest.isEmpty();) {
    // Without MSG_NOSIGNAL, writing to a connection that the other end has closed would raise
    // SIGPIPE and end the process.
    auto const count = send(m_Descriptor.Value, rest.data(), static_cast<std::size_t>(rest.size()), MSG_NOSIGNAL);
    if (count < 0) return false;
    // send may take only a part: after 3 of 10 bytes the loop goes on with the other 7.
    rest = rest.sliced(count);
  }
  return true;
}

QString TcpSocket::EndPoints() const {
  return Text(Name(m_Descriptor, getsockname)) + "-" + Text(Name(m_Descriptor, getpeername));
}

TcpListener::TcpListener(QString const& address, std::uint16_t port)
    : m_Descriptor(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
  sockaddr_in name{};
  name.sin_family = AF_INET;
  name.sin_port = htons(port);
  // The descriptor member is complete by now, so it closes the socket when this constructor
  // throws.
  if (inet_pton(AF_INET, address.toLatin1().constData(), &name.sin_addr) != 1) {
    throw std::system_error(EINVAL, std::generic_category(), address.toStdString());
  }
  int const isReusable = 1;
  setsockopt(m_Descriptor.Value, SOL_SOCKET, SO_REUSEADDR, &isReusable, sizeof(isReusable));
  if (bind(m_Descriptor.Value, reinterpret_cast<sockaddr*>(&name), sizeof(name)) != 0 ||
      listen(m_Descriptor.Value, Backlog) != 0) {
    throw std::system_error(errno, std::generic_category(), address.toStdString());
  }
}

std::uint16_t TcpListener::Port() const { return ntohs(Name(m_Descriptor, getsockname).sin_port); }

std::shared_ptr<TcpSocket> TcpListener::Accept() const {
  int const descriptor = accept4(m_Descriptor.Value, nullptr, nullptr, SOCK_CLOEXEC);
  return descriptor >= 0 ? std::make_shared<TcpSocket>(descriptor) : nullptr;
}

}  // namespace Kavrel::Orvo
