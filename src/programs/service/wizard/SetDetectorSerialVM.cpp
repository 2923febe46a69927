#include "programs/service/wizard/SetDetectorSerialVM.h"

#include <QPointer>

#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/devices/DeviceManager.h"
#include "foundation/texts/Lexicon.h"
#include "platform/CompositeFormat.h"
#include "programs/framework/ApplicationServices.h"

namespace Kavrel::Orvo::Service {

void SetDetectorSerialVM::OnEnter() {
  WhileShown(m_Slot.AvailableDevicesUpdated, [this](DeviceSlot&) { FindWrittenDetector(); });
  WhileShown(m_Slot.DeviceStateChanged, [this](DeviceSlot&, IDevice&) { OnStateChanged(); });
  UpdateDetectorInfo();
  ReadSerial();
}

void SetDetectorSerialVM::OnExit() {
  ViewModelBase::OnExit();
  m_IsWaiting = false;
  m_Services.DeviceManager.StopDiscovery();
}

void SetDetectorSerialVM::Say(char const* key, QString const& argument) {
  SetInfoMsg(Format(m_Services.Lexicon[key], argument));
}

void SetDetectorSerialVM::UpdateDetectorInfo() {
  DetectorState const state = m_Slot.Selected() ? m_Slot.Selected()->State() : DetectorState::Offline;
  SetConnected(!m_IsWaiting && (state == DetectorState::Available || state == DetectorState::Connected));
  SetConnectionStatusMsg(m_Services.Lexicon[Connected() ? "Service_Connected" : "Service_NotConnected"]);
  SetHasValidSerial(Connected() && m_SerialReadFromDetector && !IsTempSerial());
  RefreshCommands();
}

void SetDetectorSerialVM::SetSerial(double value) {
  if (value <= -1) return;
  double const whole = value <= std::numeric_limits<std::int32_t>::max() ? std::abs(std::trunc(value)) : NoValue;
  if (!SetField(m_Serial, whole, "Serial")) return;
  if (!std::isnan(whole) && whole != m_SerialReadFromDetector) Say("Service_Serial_NotSaved");
  RefreshCommands();
}

void SetDetectorSerialVM::OnStateChanged() {
  UpdateDetectorInfo();
  IDevice const* const device = m_Slot.Selected();
  if (!device || device->State() != DetectorState::Connected) return;
  if (m_IsWaiting || m_SerialReadFromDetector == device->SerialNumber())
    AskForProperty(device->SerialNumber());
  else
    ReadSerial(true);
}

// With each connection, a device takes named properties only after one was read. Nothing else reads those of a level or
// a laser.
void SetDetectorSerialVM::AskForProperty(std::int32_t serial) {
  IMessageProxy& proxy = m_Services.Messages;
  proxy.SendMessage(std::make_shared<Read>(proxy.AppId(), proxy.GetNextSequenceNumber(), serial,
                                           QStringList{Property::BatteryPercentage}));
}

void SetDetectorSerialVM::ReadSerial(bool keepsTyped) {
  if (!Connected()) return Say("Service_Serial_ReadFailed");
  std::int32_t const serial = m_Slot.Selected()->SerialNumber();
  AskForProperty(serial);
  m_SerialReadFromDetector = serial;
  SetIsTempSerial(serial > TempNumberStart);
  if (keepsTyped && !std::isnan(m_Serial) && m_Serial != serial) {
    Say("Service_Serial_NotSaved");
  } else {
    if (!IsTempSerial()) SetSerial(serial);
    Say(IsTempSerial() ? "Service_Serial_Temporary" : "Service_Serial_Read", QString::number(serial));
  }
  UpdateDetectorInfo();
}

void SetDetectorSerialVM::SaveSerial() {
  if (!Connected()) return Say("Service_Serial_SaveFailed");
  if (std::isnan(m_Serial)) return;
  IMessageProxy& proxy = m_Services.Messages;
  std::int32_t const oldSerial = m_Slot.Selected()->SerialNumber();
  m_WrittenSerial = static_cast<std::int32_t>(m_Serial);
  m_IsWaiting = true;
  Say("Service_Serial_Sent");
  UpdateDetectorInfo();
  proxy.SendRequest(std::make_shared<Write>(proxy.AppId(), proxy.GetNextSequenceNumber(), oldSerial,
                                            PropertyCollection{{Property::SerialNumber, *m_WrittenSerial}}),
                    [self = QPointer(this), oldSerial](MessagePtr const& answer) {
                      bool const isAwaited = self && self->m_IsWaiting && self->m_Slot.Selected() &&
                                             self->m_Slot.Selected()->SerialNumber() == oldSerial;
                      if (isAwaited) self->OnWriteAnswered(*answer, oldSerial);
                    });
}

void SetDetectorSerialVM::OnWriteAnswered(Message const& answer, std::int32_t oldSerial) {
  auto const* const reply = answer.As<WriteR>();
  auto const* const value = reply ? reply->Values.Get(Property::SerialNumber) : nullptr;
  if (value && (value->Type() == PropertyValueType::Int32 || *value == PropertyValue("OK"))) {
    Say("Service_Serial_Saved");
    m_Services.DeviceManager.RemoveFromPriorityList(oldSerial);
    return m_Services.DeviceManager.StartDiscovery();
  }

  if (value && value->Type() == PropertyValueType::String)
    Say("Service_Serial_Refused", value->UnboxString());
  else if (auto const* const error = answer.As<Error>(); error && error->Code == ErrorCode::Timeout)
    Say("Service_Serial_NoAnswer");
  else if (error)
    Say("Service_Serial_Refused", error->Text);
  else
    Say("Service_Serial_BadReply");
  // A device that did not answer may still have restarted with the new number.
  if (reply) m_WrittenSerial.reset();
  m_IsWaiting = false;
  UpdateDetectorInfo();
}

void SetDetectorSerialVM::FindWrittenDetector() {
  // The slot takes no demo or test devices.
  if (!m_WrittenSerial || !m_Slot.Select(*m_WrittenSerial)) return;
  m_WrittenSerial.reset();
  m_IsWaiting = false;
  m_Services.DeviceManager.StopDiscovery();
  UpdateDetectorInfo();
  ReadSerial();
  if (!IsTempSerial()) Say("Service_Serial_Reconnected");
}

}  // namespace Kavrel::Orvo::Service
