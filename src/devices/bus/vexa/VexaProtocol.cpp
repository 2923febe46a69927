#include "devices/bus/vexa/VexaProtocol.h"

#include "devices/bus/messages/PropertyNames.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo::Vexa {
namespace {

using namespace std::chrono_literals;

constexpr auto RoundPause = 250ms;
constexpr auto RoundLimit = 1000ms;
constexpr auto BatteryLifetime = 10s;
constexpr int MaxMisses = 2;

QStringList const BatteryValues = {Property::BatteryPercentage, Property::BatteryVoltage};

std::optional<VexaMessageType> RoundFor(QString const& property) {
  if (BatteryValues.contains(property) || property == Property::Temperature) return VexaMessageType::Inf;
  if (property == Property::Psd0Y || property == Property::Psd0X || property == Property::IncXY) {
    return VexaMessageType::Rvf;
  }
  return std::nullopt;
}

}  // namespace

VexaProtocol::VexaProtocol(BusLink const& link) : Bus("Vexa", link), m_Limit(AddTimer(0ms)) {
  // Until a connect request names the path, the line's address serves as path.
  SetPath(link.Address);
}

void VexaProtocol::OnMessage(MessagePtr const& message) {
  if (auto const read = std::dynamic_pointer_cast<Read const>(message)) {
    OnRead(read);
  } else if (message->As<Request>()) {
    Publish(std::make_shared<Error>(*message, ErrorCode::PropertiesUnknown, "vexaProtocol::SendMessage"));
  } else {
    auto const* error = message->As<Error>();
    m_IsBusy = error && error->Code == ErrorCode::Busy;
    if (auto const* serial = message->As<SerialDataMessage>()) OnData(serial->Data);
  }
}

void VexaProtocol::OnTimeout(int timerId) {
  if (timerId == m_Pause) {
    m_Pause.reset();
  } else {
    m_Limit.reset();
    if (m_Ongoing) EndRound();
  }
  NextRound();
}

void VexaProtocol::OnRead(std::shared_ptr<Read const> const& read) {
  WaitingRead waiting{read, {}, {}};
  auto& cache = Cache(read->Target);
  for (auto const& name : read->Properties) {
    if (auto value = cache.Get(name)) {
      waiting.Values.Set(name, std::move(*value));
    } else if (auto const round = RoundFor(name); round && std::ranges::count(waiting.Rounds, *round) == 0) {
      waiting.Rounds.push_back(*round);
    }
  }
  if (!waiting.Rounds.empty()) {
    std::ranges::sort(waiting.Rounds);
    m_Reads.push_back(std::move(waiting));
    NextRound();
  } else if (!waiting.Values.empty()) {
    Answer(waiting);
  } else {
    Publish(std::make_shared<Error>(*read, ErrorCode::PropertiesUnknown, "vexaProtocol::SendMessage"));
  }
}

void VexaProtocol::OnData(QByteArray const& data) {
  if (!m_Ongoing) return;
  m_Round.Feed(data);
  // Removes late answers to an earlier round.
  std::erase_if(m_Round.Replies, [this](auto const& reply) { return reply.MessageType != *m_Ongoing; });
  if (!m_Round.IsFinished()) return;
  EndRound();
  NextRound();
}

void VexaProtocol::NextRound() {
  if (m_Ongoing || m_Pause) return;
  if (m_Reads.empty()) {
    if (!m_Limit) BeginRound(VexaMessageType::Inf);
  } else {
    // After a round without an answer, only a round of information can show that the device is lost.
    BeginRound(m_IsUnitSilent ? VexaMessageType::Inf : m_Reads.front().Rounds.front());
  }
}

void VexaProtocol::BeginRound(VexaMessageType type) {
  if (m_Limit) ClearTimer(*m_Limit);
  m_Pause = AddTimer(RoundPause);
  m_Limit = AddTimer(RoundLimit);
  m_Ongoing = type;
  m_Round.Clear();
  SendToLink(std::make_shared<SerialDataMessage>(VexaMessageFactory::MakeParameterlessGlobal(type).Encode(false)));
}

void VexaProtocol::EndRound() {
  auto const type = *std::exchange(m_Ongoing, std::nullopt);
  for (auto const& reply : m_Round.Replies) m_FailCount.erase(reply.Serial);
  if (type == VexaMessageType::Inf) UpdateRoster();
  for (auto const& reply : m_Round.Replies) AnswerReads(reply);

  m_IsUnitSilent = false;
  for (auto& read : m_Reads) {
    if (std::ranges::count(read.Rounds, type) == 0) continue;
    ++read.Misses;
    m_IsUnitSilent = type != VexaMessageType::Inf;
  }
  GiveUp([](auto const& read) { return read.Misses > MaxMisses; }, ErrorCode::Timeout);
}

void VexaProtocol::UpdateRoster() {
  for (auto const& reply : m_Round.Replies) {
    if (!HaveResource(reply.Serial)) AddBusResource(Resource{reply.Serial, reply.Properties});
  }
  for (auto const serialNumber : Resources()) {
    if (std::ranges::count(m_Round.Replies, serialNumber, &VexaResponse::Serial) > 0) continue;
    if (++m_FailCount[serialNumber] <= MaxMisses && !m_IsBusy) continue;
    m_FailCount.erase(serialNumber);
    GiveUp([=](auto const& read) { return read.Request->Target == serialNumber; }, ErrorCode::ResourceUnavailable);
    if (!m_IsBusy) RemoveBusResource(serialNumber);
  }
}

void VexaProtocol::AnswerReads(VexaResponse const& reply) {
  std::erase_if(m_Reads, [&](WaitingRead& read) {
    if (read.Request->Target != reply.Serial || std::erase(read.Rounds, reply.MessageType) == 0) return false;
    for (auto const& name : read.Request->Properties) {
      if (auto const* value = reply.Properties.Get(name)) read.Values.Set(name, *value);
    }
    for (auto const& name : BatteryValues) {
      if (auto const* value = reply.Properties.Get(name)) {
        Cache(reply.Serial).Add(name, *value, BatteryLifetime, PropertyCache::CacheMode::Single);
      }
    }
    if (!read.Rounds.empty()) return false;
    Answer(read);
    return true;
  });
}

void VexaProtocol::Answer(WaitingRead const& read) {
  auto answer = std::make_shared<ReadR>(read.Request->Id, read.Request->SequenceNumber);
  answer->Target = read.Request->Target;
  answer->Values = read.Values;
  Publish(std::move(answer));
}

void VexaProtocol::GiveUp(std::function<bool(WaitingRead const&)> const& isHopeless, ErrorCode code) {
  std::erase_if(m_Reads, [&](WaitingRead const& read) {
    if (!isHopeless(read)) return false;
    Publish(std::make_shared<Error>(*read.Request, code,
                                    Format(u"vexaProtocol::CancelMessages {0}::Read", read.Request->Target)));
    return true;
  });
}

PropertyCache& VexaProtocol::Cache(std::int32_t serialNumber) {
  return m_Caches.try_emplace(serialNumber, Context().SharedClock()).first->second;
}

}  // namespace Kavrel::Orvo::Vexa
