#pragma once

#include <functional>

#include "devices/bus/manager/Bus.h"
#include "devices/bus/manager/PropertyCache.h"
#include "devices/bus/vexa/Round.h"

namespace Kavrel::Orvo::Vexa {

// The bus of a serial line with one or several devices. It works in rounds: one global request, which every device
// answers. Waiting reads start a round at once. On an idle line there is a round of information each second, which
// shows new and lost devices.
class VexaProtocol : public Bus {
 public:
  explicit VexaProtocol(BusLink const& link);
  ~VexaProtocol() override { Shutdown(); }

 private:
  // A read that needs the answers of one or two rounds.
  struct WaitingRead {
    std::shared_ptr<Read const> Request;
    std::vector<VexaMessageType> Rounds;  // still to come
    PropertyCollection Values;
    int Misses = 0;  // rounds that its device did not answer
  };

  void OnMessage(MessagePtr const& message) override;
  void OnTimeout(int timerId) override;

  void OnRead(std::shared_ptr<Read const> const& read);
  void OnData(QByteArray const& data);

  void NextRound();
  void BeginRound(VexaMessageType type);
  void EndRound();
  void UpdateRoster();
  void AnswerReads(VexaResponse const& reply);
  void GiveUp(std::function<bool(WaitingRead const&)> const& isHopeless, ErrorCode code);

  PropertyCache& Cache(std::int32_t serialNumber);
  void Answer(WaitingRead const& read);

  Round m_Round;
  std::optional<VexaMessageType> m_Ongoing;
  std::optional<int> m_Pause;  // timer: no round begins before it ends
  std::optional<int> m_Limit;  // timer: ends a round, or the idle time after it
  bool m_IsBusy = false;       // the link's radio has no time for this device
  bool m_IsUnitSilent = false;

  std::vector<WaitingRead> m_Reads;
  std::map<std::int32_t, int> m_FailCount;  // rounds of information that a device missed since its last reply
  std::map<std::int32_t, PropertyCache> m_Caches;
};

}  // namespace Kavrel::Orvo::Vexa
