#pragma once

#include <map>

#include "devices/bus/manager/Bus.h"

namespace Kavrel::Orvo {

// The bus of a link whose far end speaks in messages itself, as simulated devices do: passes requests on under its own
// id and numbers, and answers back under those of the request.
class RawProtocol : public Bus {
 public:
  explicit RawProtocol(BusLink const& link);

 private:
  void OnMessage(MessagePtr const& message) override;
  void OnRequest(MessagePtr const& request);
  void OnAnswer(Message const& answer);

  std::int32_t const m_AppId;
  std::int32_t m_SequenceNumber = 1;
  std::map<std::int32_t, MessagePtr> m_OngoingOperations;  // requests by the number they were passed on with
};

}  // namespace Kavrel::Orvo
