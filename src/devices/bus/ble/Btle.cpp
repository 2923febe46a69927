#include "devices/bus/ble/Btle.h"

#include <algorithm>

#include "foundation/Log.h"

namespace Kavrel::Orvo {

using namespace std::chrono_literals;

Btle::Btle(BusLink const& link, char const* module) : Bus(module, link), m_Cache(link.Context.SharedClock()) {}

void Btle::Register(std::shared_ptr<CharacteristicDescriptor> const& descriptor) {
  m_CharacteristicDescriptors[descriptor->Uuid()] = descriptor;
  Register(descriptor, descriptor->Properties());
}

void Btle::Register(std::shared_ptr<IPropertyDescriptor> const& descriptor, QStringList const& properties) {
  for (auto const& property : properties) m_PropertyDescriptors[property] = descriptor;
}

std::shared_ptr<CharacteristicDescriptor> Btle::GetCharacteristicDescriptor(QString const& uuid) const {
  auto const found = m_CharacteristicDescriptors.find(uuid);
  return found != m_CharacteristicDescriptors.end() ? found->second : nullptr;
}

std::shared_ptr<IPropertyDescriptor> Btle::GetPropertyDescriptor(QString const& property) const {
  auto const found = m_PropertyDescriptors.find(property);
  return found != m_PropertyDescriptors.end() ? found->second : nullptr;
}

template <class F>
void Btle::Guarded(F const& handle) try {
  handle();
} catch (...) {
  Log::Exception(Module(), std::current_exception());
  Abort();
}

void Btle::OnMessage(MessagePtr const& message) {
  m_HasSent |= message->As<LECharacteristicValue>() || message->As<SerialDataMessage>();
  Guarded([&] { HandleMessage(message); });
}

void Btle::OnTimeout(int timerId) {
  Guarded([&] { HandleTimeout(timerId); });
}

void Btle::HandleMessage(MessagePtr const& message) {
  if (auto const* error = message->As<Error>())
    HandleError(*error);
  else if (auto const* value = message->As<LECharacteristicValue>())
    HandleLECharacteristicValue(*value);
  else if (auto const read = std::dynamic_pointer_cast<Read const>(message))
    HandleRead(read);
  else if (auto const write = std::dynamic_pointer_cast<Write const>(message))
    HandleWrite(write);
  else
    Publish(std::make_shared<Error>(*message, ErrorCode::Unsupported, ""));
}

// --- Requests --------------------------------------------------------------------------------------------------------

bool Btle::Contains(Transactions const& transactions, Message const& request) {
  return std::ranges::any_of(transactions, [&](MessageState const& state) {
    return state.Request->Id == request.Id && state.Request->SequenceNumber == request.SequenceNumber;
  });
}

void Btle::HandleRead(std::shared_ptr<Read const> const& read) {
  if (Contains(m_OngoingTransactions, *read)) return;
  MessageState state{read, std::make_shared<ReadR>(read->Id, read->SequenceNumber)};
  EvaluateReadProps(state);
  Begin(std::move(state), ReadMessageTimeout);
  EndOldestRead();
}

// Limits the number of waiting reads. A device may send no values for hours while it is polled; its first value would
// then answer thousands of reads at once and delay those of other devices.
void Btle::EndOldestRead() {
  auto const isRead = [](MessageState const& state) { return state.Request->As<Read>() != nullptr; };
  if (std::ranges::count_if(m_OngoingTransactions, isRead) <= MaxWaitingReads) return;
  auto const oldest = std::ranges::find_if(m_OngoingTransactions, isRead);
  StopTimer(oldest->Timer);
  Answer(*oldest->Request, std::make_shared<Error>(*oldest->Request, ErrorCode::Timeout, "The unit sends no values"));
  m_OngoingTransactions.erase(oldest);
}

void Btle::HandleWrite(std::shared_ptr<Write const> const& write) {
  if (Contains(m_OngoingTransactions, *write)) return;
  MessageState state{write, std::make_shared<WriteR>(write->Id, write->SequenceNumber)};
  for (auto const& [property, value] : write->Values) {
    state.RequestedProps << property;
    if (GetPropertyDescriptor(property))
      state.RemainingProps << property;
    else
      state.Reply->Values.Set(property, "error");
  }
  Begin(std::move(state), WriteMessageTimeout);
}

void Btle::EvaluateReadProps(MessageState& state) {
  state.RequestedProps.clear();
  state.RemainingProps.clear();
  for (auto const& property : static_cast<Read const&>(*state.Request).Properties) {
    state.RequestedProps << property;
    if (auto const cached = m_Cache.Get(property))
      state.Reply->Values.Set(property, *cached);
    else if (GetPropertyDescriptor(property))
      state.RemainingProps << property;
    else
      state.Reply->Values.Set(property, "error");
  }
}

void Btle::EvaluateReadProps() {
  for (auto& state : m_OngoingTransactions) {
    if (state.Request->As<Read>()) EvaluateReadProps(state);
  }
}

void Btle::Begin(MessageState state, std::chrono::milliseconds timeout) {
  state.Reply->Target = state.Request->Target;
  if (state.RemainingProps.empty()) return Answer(*state.Request, state.Reply);
  RestartTimer(state, timeout);
  m_OngoingTransactions.push_back(std::move(state));
  NextOperation();
}

void Btle::NextOperation() {
  if (m_OngoingOperation) return;
  for (auto& state : m_OngoingTransactions) {
    for (auto const& property : state.RemainingProps) {
      auto const descriptor = GetPropertyDescriptor(property);
      if (!descriptor) continue;
      SetupPropertyDescriptor(*descriptor, *state.Request, property);
      auto message = descriptor->GetMessage();
      if (!message) continue;
      Log::Trace(Module(), u"Operation for {0}", property);
      m_OngoingOperation = {descriptor, property, state.Request};
      // The request's timer may have expired while it waited for another operation.
      if (!state.Timer) RestartTimer(state);
      return SendToLink(std::move(message));
    }
  }
}

// --- Values ----------------------------------------------------------------------------------------------------------

void Btle::HandleLECharacteristicValue(LECharacteristicValue const& value) {
  if (auto const descriptor = GetCharacteristicDescriptor(value.Uuid)) {
    if (!descriptor->CanRead) m_SilentSince.reset();
    bool const isStatic = (descriptor->CanRead && descriptor->CanNotify) || descriptor->IsStatic;
    for (auto const& [property, decoded] : descriptor->Decode(value.Data)) {
      bool const isUsed = AddReply(property, decoded, m_OngoingTransactions);
      if (isStatic)
        m_Cache.Add(property, decoded, 1'000'000ms, PropertyCache::CacheMode::Single);
      else if (!isUsed)
        m_Cache.Add(property, decoded, 150ms, PropertyCache::CacheMode::Queue);
      else
        m_Cache.Remove(property);  // the next read must not get an older value
    }
    SendReplies(m_OngoingTransactions);
    if (m_OngoingOperation && m_OngoingOperation->Descriptor == descriptor) EndOperation();
  } else {
    Log::Trace(Module(), u"Value of an unknown characteristic {0}", value.Uuid);
  }
  NextOperation();
}

bool Btle::AddReply(QString const& property, PropertyValue const& value, Transactions& transactions) {
  bool isUsed = false;
  for (auto& state : transactions) {
    if (!state.RequestedProps.contains(property)) continue;
    // What the device says about one write is no answer to the next one, which is still to be sent.
    bool const isBeingWritten = m_OngoingOperation && m_OngoingOperation->Request == state.Request;
    if (state.Request->As<Write>() && !isBeingWritten) continue;
    state.Reply->Values.Set(property, value);
    state.RemainingProps.removeAll(property);
    isUsed = true;
  }
  return isUsed;
}

void Btle::SendReplies(Transactions& transactions, bool forceSendAll) {
  std::erase_if(transactions, [&](MessageState& state) {
    if (!state.RemainingProps.empty() && !forceSendAll) return false;
    StopTimer(state.Timer);
    Answer(*state.Request, state.Reply);
    return true;
  });
}

void Btle::Answer(Request const& request, MessagePtr answer) {
  if (request.Id != 0) Publish(std::move(answer));
}

void Btle::EndOperation() {
  m_HasAnswered = true;
  m_OngoingOperation.reset();
  m_RetryCount = 0;
  if (!m_BusyTimer) return;
  Log::Error(Module(), u"We got reply and busy timer is active. Strange!");
  StopTimer(m_BusyTimer);
}

// --- Time-outs and failures ------------------------------------------------------------------------------------------

void Btle::RestartTimer(MessageState& state, std::chrono::milliseconds timeout) {
  StopTimer(state.Timer);
  state.Timer = AddTimer(timeout);
}

void Btle::StopTimer(std::optional<int>& timer) {
  if (timer) ClearTimer(*timer);
  timer.reset();
}

std::optional<int>* Btle::FindTimer(int timerId) {
  if (m_BusyTimer == timerId) return &m_BusyTimer;
  auto const state = std::ranges::find(m_OngoingTransactions, timerId, &MessageState::Timer);
  return state != m_OngoingTransactions.end() ? &state->Timer : nullptr;
}

void Btle::HandleTimeout(int timerId) {
  auto* const timer = FindTimer(timerId);
  if (!timer) return;
  timer->reset();
  if (timer == &m_BusyTimer) {
    m_RetryCount = 0;
    if (m_OngoingOperation) SendToLink(m_OngoingOperation->Descriptor->GetMessage());
  } else if (!m_OngoingOperation) {
    for (auto const& state : m_OngoingTransactions) {
      if (&state.Timer == timer) LogMissingValues(state.RemainingProps);
    }
  } else if (m_OngoingOperation->Descriptor->ErrorOnTimeout()) {
    SendPropertyTimeoutError();
    NextOperation();
  } else {
    bool const isWrite = m_OngoingOperation->Request->As<Write>() != nullptr;
    switch (CountTimeout(
        *m_OngoingOperation->Request,
        (isWrite ? "a change (wrong access code?) of " : "the request for ") + m_OngoingOperation->Property)) {
      case AfterTimeout::Wait:
        break;
      case AfterTimeout::Repeat:
        return SendToLink(m_OngoingOperation->Descriptor->GetMessage());
      case AfterTimeout::FailRequest:
        FailOperation();
        return NextOperation();
      case AfterTimeout::DropLink:
        return Abort();
    }
  }
}

// Connected, but without the values that the device should send by itself.
void Btle::LogMissingValues(QStringList const& properties) {
  double const now = Context().SharedClock().Seconds();
  if (!m_SilentSince) m_SilentSince = now;
  if (now < *m_SilentSince + MaxPause) return;
  m_SilentSince = INFINITY;  // once
  Log::Warn(Module(), u"Unit {0} is connected, but does not send {1}", FirstResource(), properties.join(", "));
}

Btle::AfterTimeout Btle::CountTimeout(Request const& request, QString const& name) {
  bool const isThere = std::exchange(m_HasSent, false);
  for (auto& state : m_OngoingTransactions) RestartTimer(state);
  ++m_RetryCount;
  if (IgnoreReadTimeout) return m_RetryCount % TimeoutsInUpdate == 0 ? AfterTimeout::Repeat : AfterTimeout::Wait;
  if (m_RetryCount <= MaxTryCount || Settings().KeepConnectionOnBtleTimeout()) {
    Log::Debug(Module(), u"Unit {0} has not answered {1} ({2}/{3})", FirstResource(), name, m_RetryCount, MaxTryCount);
    return AfterTimeout::Repeat;
  }
  // Without an answer to one of the bus's own requests, which have the id 0, the device cannot be used.
  if (isThere && request.Id != 0) {
    Log::Warn(Module(), u"Unit {0} never answers {1}{2}", FirstResource(), name, m_Fault);
    return AfterTimeout::FailRequest;
  }
  Log::Error(Module(), u"Unit {0} {1}, and {2} {3}{4}. It is disconnected", FirstResource(),
             isThere ? "sends values" : "sends nothing",
             m_HasAnswered || !m_Fault.isEmpty() ? "does not answer" : "answers nothing, not even", name, m_Fault);
  return AfterTimeout::DropLink;
}

// The device sends other things, but never answers this. A read gets the rest of its values.
void Btle::FailOperation() {
  m_RetryCount = 0;
  if (m_OngoingOperation->Request->As<Write>()) return SendPropertyTimeoutError();
  auto const descriptor = std::exchange(m_OngoingOperation, std::nullopt)->Descriptor;
  for (auto& state : m_OngoingTransactions) {
    if (state.Request->As<Write>()) continue;
    for (auto const& property : QStringList(state.RemainingProps)) {
      if (GetPropertyDescriptor(property) != descriptor) continue;
      state.Reply->Values.Set(property, "error");
      state.RemainingProps.removeAll(property);
      m_Cache.Add(property, "error", UnansweredLifetime, PropertyCache::CacheMode::Single);
    }
  }
  SendReplies(m_OngoingTransactions);
}

void Btle::SendPropertyTimeoutError() {
  auto const operation = *std::exchange(m_OngoingOperation, std::nullopt);
  auto const state = std::ranges::find(m_OngoingTransactions, operation.Request, &MessageState::Request);
  if (state == m_OngoingTransactions.end()) return;
  StopTimer(state->Timer);
  m_OngoingTransactions.erase(state);
  Answer(*operation.Request, std::make_shared<Error>(*operation.Request, ErrorCode::Timeout, operation.Property));
}

void Btle::HandleError(Error const& error) {
  if (error.Code != ErrorCode::Busy) {
    Log::Error(Module(), u"Got error from interface: {0} {1}", static_cast<int>(error.Code), error.Text);
    return Abort();
  }
  StopTimer(m_BusyTimer);
  m_BusyTimer = AddTimer(BusyTimeout);
  for (auto& state : m_OngoingTransactions) RestartTimer(state);
}

void Btle::Abort() {
  m_OngoingOperation.reset();
  for (auto& state : std::exchange(m_OngoingTransactions, {})) {
    StopTimer(state.Timer);
    Answer(*state.Request,
           std::make_shared<Error>(*state.Request, ErrorCode::Timeout, "ProtocolAborted due to Abort!"));
  }
  Publish(std::make_shared<ProtocolFailureEvt>(LinkId()));
}

}  // namespace Kavrel::Orvo
