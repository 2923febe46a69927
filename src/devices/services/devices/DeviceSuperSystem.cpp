#include "devices/services/devices/DeviceSuperSystem.h"

#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/detectors/DeviceModel.h"
#include "devices/services/functions/Battery.h"
#include "devices/services/functions/Inclinometer.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {
namespace {

// An answer that comes after so many further reads is ignored.
constexpr std::size_t MaxUnanswered = 20;

FunctionPropertyRequestCollection const FunctionProperties = {
    {DeviceFunction::Tilt,
     {Tilt::Property::TiltX, Tilt::Property::TiltY, Tilt::Property::TiltZ, Tilt::Property::Temperature}},
    {DeviceFunction::Inclinometer,
     {Inclinometer::Property::IncZY, Inclinometer::Property::IncZX, Inclinometer::Property::IncXY}},
    {DeviceFunction::Battery, {Battery::Property::StateOfCharge}},
};

QStringList MeasuredProperties(UnitType type) {
  switch (type) {
    case UnitType::Pulvo:
      return {Property::Psd0Y, Property::Psd1Y, Property::Psd2Y, Property::IncXY};
    case UnitType::Vib:
      return {Property::VibrometerVelocity, Property::VibrometerAcceleration, Property::VibrometerRpm,
              Property::VibrometerBdu,      Property::Vibrometer1x,           Property::Vibrometer2x,
              Property::Vibrometer3x,       Property::VibrometerTimestamp};
    default:
      return {Property::Psd0X, Property::Psd0Y, Property::IncXY};
  }
}

QStringList StateProperties(UnitType type) {
  QStringList const common = {Property::BatteryPercentage, "p.ci.majorversion", "p.ci.minorversion",
                              "p.ci.patchversion", Property::DiagnosticData};
  if (type == UnitType::Vib) return common;
  return QStringList{Property::BatteryVoltage, Property::BatteryCurrent, Property::IsCharging, Property::Temperature} +
         common;
}

}  // namespace

void DeviceSuperSystem::Start(QFlags<SchedulerMode> mode) {
  m_Mode = mode;
  m_ListDue = 0;
  for (auto& [serialNumber, reads] : m_Reads) reads.Due = reads.StateDue = 0;
  m_Frame = m_Proxy.Frames().Frame.Subscribe([this] { OnFrame(); });
  m_Messages = m_Proxy.MessageReceived.Subscribe([this](MessagePtr const& message) { OnMessage(*message); });
}

void DeviceSuperSystem::Destroy() {
  m_Frame.Reset();
  m_Messages.Reset();
}

void DeviceSuperSystem::OnFrame() {
  double const now = m_Proxy.Frames().Time();
  if (m_Mode.testFlag(SchedulerMode::List) && now >= m_ListDue) {
    m_ListDue = now + ListInterval;
    m_Proxy.SendMessage(std::make_shared<List>(m_Proxy.AppId(), m_Proxy.GetNextSequenceNumber()));
  }
  if (!m_Mode.testFlag(SchedulerMode::Read)) return;
  for (auto const* const device : DeviceManager.ConnectedDevices()) {
    auto& reads = m_Reads[device->SerialNumber()];
    if (now >= reads.Due) SendRead(*device);
    if (device->State() != DetectorState::Connected)
      reads.StateDue = 0;
    else if (now >= reads.StateDue)
      SendStateRead(*device);
  }
}

void DeviceSuperSystem::OnMessage(Message const& message) {
  try {
    if (auto const* const list = message.As<ListR>()) DeviceManager.HandleListR(*list);
    if (auto const* const read = message.As<ReadR>()) OnReadR(*read);
  } catch (std::exception const& exception) {
    Log::Exception(MODULE, exception);
  }
}

void DeviceSuperSystem::OnReadR(ReadR const& reply) {
  if (reply.Id != m_Proxy.AppId()) return;
  auto& reads = m_Reads[reply.Target];
  if (reply.SequenceNumber == reads.StateRead) DeviceManager.HandleReadR(reply);
  auto& unanswered = reads.Unanswered;
  auto const read = std::ranges::find(unanswered, reply.SequenceNumber);
  if (read == unanswered.end()) return;
  // A late answer is still used, since devices report a value only when it is new. But only the answer to the latest
  // read triggers the next read, so that one is under way at a time.
  bool const isLatest = read == unanswered.end() - 1;
  unanswered.erase(read);
  // A value answers all the reads that wait for it at once, but is one reading.
  constexpr double AtOnce = 0.05;  // s
  double const now = m_Proxy.Frames().Time();
  bool const isRepeated = now - reads.LateTime < AtOnce && !reply.Values.empty() && reply.Values == reads.LateValues;
  reads.LateValues = isLatest ? PropertyCollection() : reply.Values;
  reads.LateTime = now;
  if (isRepeated) {
    if (isLatest) reads.Due = 0;  // the next read follows with the next frame
    return;
  }
  auto const* const device = DeviceManager.HandleReadR(reply);
  if (device && isLatest && m_Mode.testFlag(SchedulerMode::Read)) SendRead(*device);
}

void DeviceSuperSystem::SendRead(IDevice const& device) {
  std::int32_t const appId = m_Proxy.AppId(), number = m_Proxy.GetNextSequenceNumber(), serial = device.SerialNumber();
  if (dynamic_cast<DeviceModel const*>(&device)) {
    auto const read = std::make_shared<FunctionRead>(appId, number, serial);
    read->FunctionProperties = FunctionProperties;
    read->IsFirst = !device.IsConfigured();
    m_Proxy.SendMessage(read);
  } else {
    m_Proxy.SendMessage(std::make_shared<Read>(appId, number, serial, MeasuredProperties(device.Type())));
  }
  auto& reads = m_Reads[serial];
  reads.Due = m_Proxy.Frames().Time() + ReadTimeout;
  reads.Unanswered.push_back(number);
  if (reads.Unanswered.size() > MaxUnanswered) reads.Unanswered.pop_front();
}

// Devices with the function protocol report their state together with their values.
void DeviceSuperSystem::SendStateRead(IDevice const& device) {
  auto& reads = m_Reads[device.SerialNumber()];
  reads.StateDue = m_Proxy.Frames().Time() + StateInterval;
  if (dynamic_cast<DeviceModel const*>(&device)) return;
  reads.StateRead = m_Proxy.GetNextSequenceNumber();
  m_Proxy.SendMessage(
      std::make_shared<Read>(m_Proxy.AppId(), reads.StateRead, device.SerialNumber(), StateProperties(device.Type())));
}

}  // namespace Kavrel::Orvo
