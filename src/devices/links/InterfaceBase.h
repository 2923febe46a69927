#pragma once

#include "devices/links/IInterface.h"
#include "devices/links/LinkBase.h"
#include "devices/links/SharedEvent.h"

namespace Kavrel::Orvo {

// The base of the link interfaces: a worker that talks to the bus manager, and the links of the connected devices.
// Other threads post their reports to the worker. Links belong to the worker's thread.
template <std::derived_from<LinkBase> T>
class InterfaceBase : public Actor, public IInterface {
 public:
  std::int32_t ID() const override { return m_Id; }
  QString Address() const override { return m_Address; }
  void Start() override { StartThread(); }
  void ShutDown() override {
    StopThread();
    for (auto const& link : m_Links) link->ShutDown();
    m_Links.clear();
  }

  // Every message about devices that the interface sends to the bus manager. Raised on the sending thread: handlers
  // must return quickly.
  SharedEvent<MessagePtr const&> NewMessage;

 protected:
  // The name is also the module of the log lines.
  InterfaceBase(char const* name, std::int32_t id, InprocContext& context)
      : InterfaceBase(name, id, context, Format(u"inproc://{0}_if", name)) {}
  InterfaceBase(char const* name, std::int32_t id, InprocContext& context, QString const& address)
      : Actor(name, context), m_Id(id), m_Address(address), m_Socket(context.Bind(address, Queue())) {}

  // Messages of the bus manager, and those posted to itself.
  virtual void HandleMessage(MessagePtr const& message) = 0;
  // The bus of the link is ready.
  virtual void OnLinkStarted(T& link) { link.Start(); }

  void Add(std::unique_ptr<T> link) {
    m_Socket.Send(std::make_shared<LinkAvailable>(m_Id, NextSequenceNumber(), link->SocketAddress, link->LinkId,
                                                  link->ProtocolHint));
    m_Links.push_back(std::move(link));
  }

  void Remove(T& link) {
    auto const found = std::ranges::find(m_Links, &link, [](auto const& owned) { return owned.get(); });
    if (found == m_Links.end()) return;
    auto const removed = std::move(*found);
    m_Links.erase(found);
    removed->ShutDown();
    m_Socket.Send(std::make_shared<LinkUnavailable>(m_Id, NextSequenceNumber(), removed->LinkId));
  }

  // To the bus manager; from any thread.
  void PostMessage(MessagePtr const& message) {
    m_Socket.Send(message);
    NewMessage(message);
  }

  T* GetLink(std::int32_t id) const {
    auto const found = std::ranges::find(m_Links, id, [](auto const& link) { return link->LinkId; });
    return found != m_Links.end() ? found->get() : nullptr;
  }
  std::vector<std::unique_ptr<T>> const& Links() const { return m_Links; }

  std::int32_t NextSequenceNumber() { return m_SequenceNumber++; }

 private:
  void OnMessage(MessagePtr const& message) final {
    auto const* const ready = message->As<LinkAvailableR>();
    if (!ready) return HandleMessage(message);
    if (auto* const link = GetLink(ready->LinkId)) OnLinkStarted(*link);
  }

  std::int32_t const m_Id;
  QString const m_Address;
  std::int32_t m_SequenceNumber = 47806;
  PairSocket m_Socket;
  std::vector<std::unique_ptr<T>> m_Links;
};

}  // namespace Kavrel::Orvo
