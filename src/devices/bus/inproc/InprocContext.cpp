#include "devices/bus/inproc/InprocContext.h"

namespace Kavrel::Orvo {

void PairSocket::Direction::Open(BlockingQueue& receiver) {
  std::lock_guard const lock(Mutex);
  for (auto& message : Waiting) receiver.Enqueue(std::move(message));
  Waiting.clear();
  Receiver = &receiver;
}

void PairSocket::Direction::Close() {
  std::lock_guard const lock(Mutex);
  Waiting.clear();
  Receiver = nullptr;
  IsClosed = true;
}

PairSocket::PairSocket(std::shared_ptr<Direction> in, std::shared_ptr<Direction> out, BlockingQueue& receiver)
    : m_In(std::move(in)), m_Out(std::move(out)) {
  m_In->Open(receiver);
}

PairSocket& PairSocket::operator=(PairSocket&& other) noexcept {
  if (this != &other) {
    Close();
    m_In = std::move(other.m_In);
    m_Out = std::move(other.m_Out);
  }
  return *this;
}

void PairSocket::Send(MessagePtr message) const {
  if (!m_Out) return;
  std::lock_guard const lock(m_Out->Mutex);
  if (m_Out->Receiver)
    m_Out->Receiver->Enqueue(std::move(message));
  else if (!m_Out->IsClosed)
    m_Out->Waiting.push_back(std::move(message));
}

void PairSocket::Close() {
  if (m_In) m_In->Close();
}

PairSocket InprocContext::Bind(QString const& address, BlockingQueue& receiver) {
  auto in = std::make_shared<PairSocket::Direction>();
  auto out = std::make_shared<PairSocket::Direction>();
  std::lock_guard const lock(m_Mutex);
  m_Bindings[address] = {in, out};
  return PairSocket(std::move(in), std::move(out), receiver);
}

PairSocket InprocContext::Connect(QString const& address, BlockingQueue& receiver) {
  std::lock_guard const lock(m_Mutex);
  auto const binding = m_Bindings.find(address);
  auto out = binding != m_Bindings.end() ? binding->second.ToBinder.lock() : nullptr;
  auto in = binding != m_Bindings.end() ? binding->second.FromBinder.lock() : nullptr;
  if (!in || !out) throw EndpointNotFoundException("Nobody listens at " + address.toStdString());
  return PairSocket(std::move(in), std::move(out), receiver);
}

}  // namespace Kavrel::Orvo
