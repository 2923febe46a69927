#pragma once

#include <deque>

#include "devices/links/InterfaceBase.h"
#include "devices/links/classic/ClassicLink.h"

namespace Kavrel::Orvo {

// Connects devices with a classic Bluetooth module. It finds none itself: they are recognised by their Bluetooth LE
// advertising, and their path is "classic," and the Bluetooth address.
class ABTInterface : public InterfaceBase<ClassicLink> {
 public:
  ABTInterface(InprocContext& context, Host& host);
  ~ABTInterface() override { ShutDown(); }

  void ShutDown() override;

 private:
  void HandleMessage(MessagePtr const& message) override;
  void OnLinkStarted(ClassicLink& link) override;

  void OnConnect(std::shared_ptr<Connect const> const& connect);
  void OnDisconnect(Disconnect const& disconnect);
  void OnConnected(std::int32_t linkId);
  void OnConnectFail(LinkConnectFail const& failure);
  void OnPairingRequest(QString const& address);

  std::unique_ptr<ClassicLink> TakePending(std::int32_t linkId);
  void Drop(ClassicLink& link);
  void Answer(Connect const& connect, ClassicLink const& link);
  void Refuse(Message const& request, ErrorCode code, QString const& text);

  Host& m_Host;
  std::deque<std::unique_ptr<ClassicLink>> m_PendingLinks;  // the first one is being connected, the others wait
};

}  // namespace Kavrel::Orvo
