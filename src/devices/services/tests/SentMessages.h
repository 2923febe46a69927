#pragma once

#include "devices/services/messages/MessageProxy.h"

namespace Kavrel::Orvo {

// A proxy without a device side: the test sees the requests and hands over the answers.
class SentMessages : public IMessageProxy {
 public:
  explicit SentMessages(FrameLoop& frames) : IMessageProxy(frames, 5, 100) {}
  using IMessageProxy::Receive;
  void SendMessage(MessagePtr message) override { Sent.push_back(std::move(message)); }
  std::vector<MessagePtr> Sent;
};

}  // namespace Kavrel::Orvo
