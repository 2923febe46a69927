#pragma once

#include <map>

#include "devices/bus/manager/Bus.h"

namespace Kavrel::Orvo {

// The bus of a link that carries messages as they are, as for simulated devices. It forwards requests with its own id
// and sequence numbers, and answers with those of the request.
class RawProtocol : public Bus {
 public:
  explicit RawProtocol(BusLink const& link);

 private:
  void OnMessage(MessagePtr const& message) override;
  void OnRequest(MessagePtr const& request);
  void OnAnswer(Message const& answer);

  std::int32_t const m_AppId;
  std::int32_t m_SequenceNumber = 1;
  std::map<std::int32_t, MessagePtr> m_OngoingOperations;  // requests by the number with which they were forwarded
};

}  // namespace Kavrel::Orvo
