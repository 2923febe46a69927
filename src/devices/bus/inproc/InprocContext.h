#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <stdexcept>

#include "devices/bus/inproc/BlockingQueue.h"
#include "platform/Clock.h"

namespace Kavrel::Orvo {

// The fixed addresses of the device side. Those of link interfaces and links are sent in messages.
namespace InprocConfig {
using namespace Qt::StringLiterals;
inline QString const ResourceManager = u"inproc://resource_manager"_s;
inline QString const BusManager = u"inproc://bus_manager"_s;
}  // namespace InprocConfig

struct EndpointNotFoundException : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// One end of a connection between two workers. What an end sends arrives in the work queue of the other end's worker,
// so no worker needs a second thread to listen. Messages sent before the other end is connected wait for it; those sent
// after it is destroyed are dropped. Any thread may send.
class PairSocket {
 public:
  PairSocket() = default;
  PairSocket(PairSocket&&) = default;
  PairSocket& operator=(PairSocket&& other) noexcept;
  ~PairSocket() { Close(); }

  void Send(MessagePtr message) const;
  void Close();

 private:
  friend class InprocContext;

  struct Direction {
    std::mutex Mutex;
    BlockingQueue* Receiver = nullptr;
    std::vector<MessagePtr> Waiting;
    bool IsClosed = false;

    void Open(BlockingQueue& receiver);
    void Close();
  };

  PairSocket(std::shared_ptr<Direction> in, std::shared_ptr<Direction> out, BlockingQueue& receiver);

  std::shared_ptr<Direction> m_In;
  std::shared_ptr<Direction> m_Out;
};

// The addresses at which the workers of the device side find each other, and the clock they share.
class InprocContext {
 public:
  explicit InprocContext(Clock const& clock) : m_Clock(clock) {}

  // Listens at the address. A new binding is independent of earlier ones of the same address, even while their ends are
  // open: a device that is connected again must not get the messages of its last connection.
  PairSocket Bind(QString const& address, BlockingQueue& receiver);

  // The other end of the newest binding. Throws EndpointNotFoundException when there is none.
  PairSocket Connect(QString const& address, BlockingQueue& receiver);

  Clock const& SharedClock() const { return m_Clock; }

 private:
  struct Binding {
    std::weak_ptr<PairSocket::Direction> ToBinder;
    std::weak_ptr<PairSocket::Direction> FromBinder;
  };

  Clock const& m_Clock;
  std::mutex m_Mutex;
  std::map<QString, Binding> m_Bindings;
};

}  // namespace Kavrel::Orvo
