#pragma once

#include <set>

#include "devices/bus/ble/Btle.h"
#include "devices/bus/probe/ProbeDescriptors.h"

namespace Kavrel::Orvo::Probe {

// The bus of a vibration probe. Writes are commands, which are sent one after the other. After the command to take a
// reading, the probe sends the values; they are cached for later reads.
class ProbeBtle : public Btle {
 public:
  explicit ProbeBtle(BusLink const& link);

 private:
  static constexpr std::chrono::milliseconds CommandTimeout{5000};
  static constexpr std::chrono::milliseconds SpeedPatience{400};  // from the other values of a reading to its speed

  void HandleWrite(std::shared_ptr<Write const> const& write) override;
  void HandleLECharacteristicValue(LECharacteristicValue const& value) override;
  void HandleError(Error const& error) override;
  void HandleTimeout(int timerId) override;
  void EvaluateReadProps(MessageState& state) override;
  void NextOperation() override;

  void SendCommand();
  void EndCommand(QString const& result);
  void OnReadingValue(ProbeCharacteristicDescriptor const& descriptor, QByteArrayView data);
  void Keep(QString const& property, PropertyValue const& value);

  Transactions m_Commands;             // the first one is under way
  bool m_IsCommandRefused = false;     // the host was too busy to send it
  std::size_t m_ValuesOfAReading = 0;  // as many as are registered
  int m_CurrentMark = 0;               // of the reading that is being received
  std::set<QString> m_Arrived;         // the properties of that reading so far
  QDateTime m_LastReading;
  bool m_HasSpeed = false;          // the probe has told it since the last command
  std::optional<int> m_SpeedTimer;  // runs while it may come by itself; nothing is read meanwhile
};

}  // namespace Kavrel::Orvo::Probe
