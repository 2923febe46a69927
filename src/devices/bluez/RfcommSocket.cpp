#include "devices/bluez/RfcommSocket.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>

namespace Kavrel::Orvo {

struct RfcommSocket::State {
  ~State() {
    if (Descriptor >= 0) close(Descriptor);
  }

  std::mutex Mutex;
  std::condition_variable Changed;
  bool IsAnswered = false, IsClosed = false;
  std::atomic<bool> IsPairingRefused = false;
  std::atomic<int> Descriptor = -1;
};

RfcommSocket::Request::~Request() {
  std::lock_guard const lock(m_State->Mutex);
  m_State->IsAnswered = true;
  m_State->Changed.notify_all();
}

void RfcommSocket::Request::Accept(int descriptor) {
  std::lock_guard const lock(m_State->Mutex);
  if (m_State->IsClosed) {
    shutdown(descriptor, SHUT_RDWR);
  } else {
    m_State->Descriptor = fcntl(descriptor, F_DUPFD_CLOEXEC, 0);
  }
}

void RfcommSocket::Request::RefusePairing() { m_State->IsPairingRefused = true; }

RfcommSocket::RfcommSocket(std::function<void(std::shared_ptr<Request>)> connect)
    : m_Connect(std::move(connect)), m_State(std::make_shared<State>()) {}

RfcommSocket::~RfcommSocket() { RfcommSocket::Close(); }

bool RfcommSocket::Connect() {
  m_Connect(std::make_shared<Request>(m_State));
  std::unique_lock lock(m_State->Mutex);
  m_State->Changed.wait(lock, [this] { return m_State->IsAnswered || m_State->IsClosed; });
  return m_State->Descriptor >= 0 && !m_State->IsClosed;
}

bool RfcommSocket::IsPairingRefused() const { return m_State->IsPairingRefused; }

// The descriptor stays open, since other threads may be using it; `shutdown` wakes them and ends the connection.
void RfcommSocket::Close() {
  std::lock_guard const lock(m_State->Mutex);
  m_State->IsClosed = true;
  if (m_State->Descriptor >= 0) shutdown(m_State->Descriptor, SHUT_RDWR);
  m_State->Changed.notify_all();
}

bool RfcommSocket::WaitFor(short events) const {
  pollfd wanted{m_State->Descriptor, events, 0};
  return wanted.fd >= 0 && (poll(&wanted, 1, -1) >= 0 || errno == EINTR);
}

std::optional<QByteArray> RfcommSocket::Read(qsizetype size) {
  QByteArray data(size, Qt::Uninitialized);
  while (WaitFor(POLLIN)) {
    auto const count = recv(m_State->Descriptor, data.data(), data.size(), MSG_DONTWAIT);
    if (count > 0) return data.first(count);
    if (count == 0 || errno != EAGAIN) break;
  }
  return std::nullopt;
}

bool RfcommSocket::Write(QByteArray const& data) {
  QByteArrayView rest = data;
  while (!rest.isEmpty() && WaitFor(POLLOUT)) {
    auto const count = send(m_State->Descriptor, rest.data(), rest.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
    if (count < 0 && errno != EAGAIN) break;
    if (count > 0) rest = rest.sliced(count);
  }
  return rest.isEmpty();
}

}  // namespace Kavrel::Orvo
