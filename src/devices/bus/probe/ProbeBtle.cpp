#include "devices/bus/probe/ProbeBtle.h"

#include "devices/bus/ble/LEGuids.h"
#include "devices/bus/messages/PropertyNames.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo::Probe {

using namespace std::chrono_literals;

ProbeBtle::ProbeBtle(BusLink const& link) : Btle(link, "Probe") {
  for (auto const& [uuid, property, text] : {
           std::tuple{LEGuids::probe_TAKEREADING, Property::VibrometerTakeValue, "CMD*TAKERDG"},
           {LEGuids::probe_SETSN, Property::SerialNumber, "CMD*SETSN="},
           {LEGuids::probe_CALIBRATE, Property::VibrometerCalibrate, "CMD*CALIBRATE"},
       }) {
    Register(std::make_shared<CommandDescriptor>(uuid, property, text));
  }
  for (auto const& [uuid, property, fallback] : {
           std::tuple{LEGuids::probe_TOTALG, Property::VibrometerAcceleration, PropertyValue(NoValue)},
           {LEGuids::probe_ISO, Property::VibrometerVelocity, NoValue},
           {LEGuids::probe_Unbalance, Property::Vibrometer1x, NoValue},
           {LEGuids::probe_Misalignment, Property::Vibrometer2x, NoValue},
           {LEGuids::probe_Looseness, Property::Vibrometer3x, NoValue},
           {LEGuids::probe_BDU, Property::VibrometerBdu, -1},
       }) {
    Register(std::make_shared<ProbeCharacteristicDescriptor>(uuid, property, fallback));
    ++m_ValuesOfAReading;
  }
  Register(std::make_shared<PROBE_RPM>());
  Register(std::make_shared<PROBE_RESULT_DATA>());
  Register(std::make_shared<BATTERY_DATA_CharacteristicDescriptor>());
}

// --- Commands --------------------------------------------------------------------------------------------------------

void ProbeBtle::HandleWrite(std::shared_ptr<Write const> const& write) {
  if (Contains(m_Commands, *write)) return;
  MessageState state{write, std::make_shared<WriteR>(write->Id, write->SequenceNumber)};
  state.Reply->Target = write->Target;
  for (auto const& [property, value] : write->Values) {
    if (std::dynamic_pointer_cast<CommandDescriptor>(GetPropertyDescriptor(property)))
      state.RemainingProps << property;
    else
      state.Reply->Values.Set(property, "Error=Can not find descriptor");
  }
  if (state.RemainingProps.empty()) return Answer(*write, state.Reply);
  m_Commands.push_back(std::move(state));
  if (m_Commands.size() == 1) SendCommand();
}

void ProbeBtle::SendCommand() try {
  auto& state = m_Commands.front();
  m_IsCommandRefused = m_HasSpeed = false;
  RestartTimer(state, CommandTimeout);
  for (auto const& property : state.RemainingProps) {
    auto const descriptor = std::dynamic_pointer_cast<CommandDescriptor>(GetPropertyDescriptor(property));
    descriptor->WriteValue = *static_cast<Write const&>(*state.Request).Values.Get(property);
    auto const message = descriptor->GetMessage();
    // The probe expects every command twice.
    SendToLink(message);
    SendToLink(message);
  }
} catch (std::runtime_error const& error) {
  EndCommand(Format(u"Error={0}", error.what()));
}

void ProbeBtle::EndCommand(QString const& result) {
  auto const state = std::move(m_Commands.front());
  m_Commands.erase(m_Commands.begin());
  if (state.Timer) ClearTimer(*state.Timer);
  for (auto const& property : state.RemainingProps) state.Reply->Values.Set(property, result);
  Answer(*state.Request, state.Reply);
  if (!m_Commands.empty()) SendCommand();
}

// --- Values ----------------------------------------------------------------------------------------------------------

void ProbeBtle::HandleLECharacteristicValue(LECharacteristicValue const& value) {
  auto const descriptor = GetCharacteristicDescriptor(value.Uuid);
  if (auto const* reading = dynamic_cast<ProbeCharacteristicDescriptor const*>(descriptor.get()))
    return OnReadingValue(*reading, value.Data);
  if (value.Uuid == LEGuids::probe_RPM) {
    m_HasSpeed = true;
    StopTimer(m_SpeedTimer);
  }
  if (value.Uuid == LEGuids::probe_RESULTDATA && !m_Commands.empty()) EndCommand(PROBE_RESULT_DATA::Result(value.Data));
  Btle::HandleLECharacteristicValue(value);
}

void ProbeBtle::OnReadingValue(ProbeCharacteristicDescriptor const& descriptor, QByteArrayView data) {
  auto const mark = ProbeCharacteristicDescriptor::Mark(data);
  if (!mark) return Log::Error(Module(), u"Got message with no correct marker");
  if (std::exchange(m_CurrentMark, *mark) != *mark) {
    // A new reading begins: the rest of the last one will not come.
    if (!m_Arrived.empty()) SendReplies(m_OngoingTransactions, true);
    m_Arrived.clear();
  }
  for (auto const& [property, value] : descriptor.Decode(data)) {
    if (m_Arrived.insert(property).second) Keep(property, value);
  }
  if (m_Arrived.size() < m_ValuesOfAReading) return;
  m_Arrived.clear();
  // A reading is taken for new when its time is another one.
  QDateTime const now = QDateTime::currentDateTimeUtc();
  m_LastReading = now == m_LastReading ? now.addMSecs(1) : now;
  if (!m_HasSpeed) {
    // The cached speed is that of the reading before, and the probe may still give it when it is asked at once.
    m_Cache.Remove(Property::VibrometerRpm);
    StopTimer(m_SpeedTimer);
    m_SpeedTimer = AddTimer(SpeedPatience);
  }
  Keep(Property::VibrometerTimestamp, m_LastReading);
  SendReplies(m_OngoingTransactions);
}

void ProbeBtle::Keep(QString const& property, PropertyValue const& value) {
  m_Cache.Add(property, value, 1'000'000ms, PropertyCache::CacheMode::Single);
  AddReply(property, value, m_OngoingTransactions);
}

// A read returns the values that are there; it does not wait for the next reading.
void ProbeBtle::EvaluateReadProps(MessageState& state) {
  Btle::EvaluateReadProps(state);
  for (auto const& property : QStringList(state.RemainingProps)) {
    auto const* const descriptor = dynamic_cast<CharacteristicDescriptor const*>(GetPropertyDescriptor(property).get());
    if (!descriptor || descriptor->CanRead) continue;
    state.Reply->Values.Set(property, -1);
    state.RemainingProps.removeAll(property);
  }
}

void ProbeBtle::NextOperation() {
  if (m_SpeedTimer || m_OngoingOperation) return;
  Btle::NextOperation();
  if (!m_OngoingOperation) return;
  for (auto& state : m_OngoingTransactions) RestartTimer(state);
}

void ProbeBtle::HandleError(Error const& error) {
  m_IsCommandRefused |= error.SequenceNumber == CommandDescriptor::CommandNumber;
  Btle::HandleError(error);
}

// Nothing is sent again after a time-out: a probe is slow, and the user can repeat the command.
void ProbeBtle::HandleTimeout(int timerId) {
  if (!m_Commands.empty() && m_Commands.front().Timer == timerId) return EndCommand("Error=Time out");
  if (m_BusyTimer == timerId) {
    Btle::HandleTimeout(timerId);
    if (m_IsCommandRefused && !m_Commands.empty()) SendCommand();
    return;
  }
  if (m_SpeedTimer == timerId) {
    m_SpeedTimer.reset();
    return NextOperation();
  }
  auto const state = std::ranges::find(m_OngoingTransactions, timerId, &MessageState::Timer);
  if (state == m_OngoingTransactions.end()) return;
  state->Timer.reset();
  if (auto const operation = std::exchange(m_OngoingOperation, std::nullopt)) {
    // The probe may never tell this. The other values are of use without it.
    QString const& property = operation->Property;
    Log::Warn(Module(), u"Unit {0} never answers the request for {1}", FirstResource(), property);
    PropertyValue const value = property == Property::VibrometerRpm ? PropertyValue(NoValue) : "error";
    m_Cache.Add(property, value, UnansweredLifetime, PropertyCache::CacheMode::Single);
    AddReply(property, value, m_OngoingTransactions);
    SendReplies(m_OngoingTransactions);
  }
  NextOperation();
}

}  // namespace Kavrel::Orvo::Probe
