#include "devices/bus/manager/RawProtocol.h"

#include "devices/bus/catalogue/AppIdFactory.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {

RawProtocol::RawProtocol(BusLink const& link) : Bus("RawProtocol", link), m_AppId(AppIdFactory::Next()) {}

void RawProtocol::OnMessage(MessagePtr const& message) {
  if (message->As<Request>())
    OnRequest(message);
  else if (auto const* connected = message->As<ConnectR>())
    AddBusResource(connected->Resource);
  else
    OnAnswer(*message);
}

void RawProtocol::OnRequest(MessagePtr const& request) {
  auto copy = request->Clone();
  copy->Id = m_AppId;
  copy->SequenceNumber = m_SequenceNumber++;
  m_OngoingOperations[copy->SequenceNumber] = request;
  SendToLink(std::move(copy));
}

void RawProtocol::OnAnswer(Message const& answer) {
  auto const ongoing = m_OngoingOperations.find(answer.SequenceNumber);
  if (answer.Id != m_AppId || ongoing == m_OngoingOperations.end()) {
    return Log::Warn(Module(), u"Skipping a message that answers no request: {0}:{1}", answer.Id,
                     answer.SequenceNumber);
  }
  auto const request = std::move(ongoing->second);
  m_OngoingOperations.erase(ongoing);
  if (!request->IsReply(answer) && !answer.As<Error>()) {
    return Log::Warn(Module(), u"Skipping an answer of the wrong kind: {0}", typeid(answer).name());
  }
  auto reply = answer.Clone();
  reply->Id = request->Id;
  reply->SequenceNumber = request->SequenceNumber;
  Publish(std::move(reply));
}

}  // namespace Kavrel::Orvo
