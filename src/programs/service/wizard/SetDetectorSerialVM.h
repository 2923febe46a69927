#pragma once

#include "devices/bus/messages/Message.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {
struct ApplicationServices;
class DeviceSlot;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Service {

// Reads and writes the serial number of the device in a slot. After a write the device restarts under the new number;
// the page waits for it and puts it into the slot.
class SetDetectorSerialVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Service/SetDetectorSerial.qml")
  // A whole number, or NaN for an empty field. A negative number is ignored.
  Q_PROPERTY(double Serial READ Serial WRITE SetSerial NOTIFY SerialChanged)
  NOTIFIED_READONLY(bool, IsTempSerial)
  NOTIFIED_READONLY(bool, Connected)
  NOTIFIED_READONLY(QString, ConnectionStatusMsg)
  NOTIFIED_READONLY(QString, InfoMsg)
  // A valid number has been read from the connected device.
  NOTIFIED_READONLY(bool, HasValidSerial)
  COMMAND(
      ReadSerialFromDetectorCommand, [this] { ReadSerial(); }, [this] { return !m_IsWaiting; })
  COMMAND(
      SaveSerialToDetectorCommand, [this] { SaveSerial(); }, [this] { return IsSaveAllowed(); })

 public:
  // Larger numbers are temporary ones.
  static constexpr std::int32_t TempNumberStart = 9'999'999;

  SetDetectorSerialVM(ApplicationServices const& services, DeviceSlot& slot) : m_Services(services), m_Slot(slot) {}

  void OnEnter() override;
  void OnExit() override;

  double Serial() const { return m_Serial; }
  void SetSerial(double value);
  bool IsSaveAllowed() const { return Connected() && !std::isnan(m_Serial) && m_Serial != m_SerialReadFromDetector; }

  Q_SIGNAL void SerialChanged();

 private:
  void OnStateChanged();
  void AskForProperty(std::int32_t serial);
  void ReadSerial(bool keepsTyped = false);
  void SaveSerial();
  void OnWriteAnswered(Message const& answer, std::int32_t oldSerial);
  void FindWrittenDetector();
  void UpdateDetectorInfo();
  void Say(char const* key, QString const& argument = {});

  ApplicationServices const& m_Services;
  DeviceSlot& m_Slot;
  double m_Serial = NoValue;
  std::optional<std::int32_t> m_SerialReadFromDetector;
  std::optional<std::int32_t> m_WrittenSerial;  // until its device has appeared
  bool m_IsWaiting = false;                     // for the answer to a write, and then for the device
};

}  // namespace Kavrel::Orvo::Service
