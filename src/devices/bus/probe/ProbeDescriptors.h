#pragma once

#include "devices/bus/ble/GattRecords.h"

// The values and the commands of the vibration probe. All are sent as short texts.
namespace Kavrel::Orvo::Probe {

// A characteristic that takes a command. The probe then sends the result as PROBE_RESULT_DATA.
class CommandDescriptor : public WriteCharacteristicDescriptor {
 public:
  // The sequence number of its messages. In an error it shows that a command was refused, not a read.
  static constexpr std::int32_t CommandNumber = 1;

  CommandDescriptor(QString uuid, QString property, QByteArray text);

  MessagePtr GetMessage() override;
  QString Uuid() const override { return m_Uuid; }
  PropertyCollection Decode(QByteArrayView) const override { return {}; }
  QStringList Properties() const override { return {m_Property}; }

 private:
  QString const m_Uuid, m_Property;
  QByteArray const m_Text;
};

// One value of a reading. All values of a reading carry the same mark: "M3 0.52".
class ProbeCharacteristicDescriptor : public CharacteristicDescriptor {
 public:
  // The fallback replaces a value that is not a number. Its type is the type of all values.
  ProbeCharacteristicDescriptor(QString uuid, QString property, PropertyValue fallback);

  // Empty when the value belongs to no reading.
  static std::optional<int> Mark(QByteArrayView data);

  MessagePtr GetMessage() override { return nullptr; }
  QString Uuid() const override { return m_Uuid; }
  PropertyCollection Decode(QByteArrayView data) const override;
  QStringList Properties() const override { return {m_Property}; }

 private:
  QString const m_Uuid, m_Property;
  PropertyValue const m_Fallback;
};

// The rotational speed.
class PROBE_RPM : public ReadCharacteristicDescriptor {
 public:
  PROBE_RPM() { CanRead = CanNotify = true; }
  QString Uuid() const override;
  PropertyCollection Decode(QByteArrayView data) const override;
  QStringList Properties() const override;
};

// How the last command went: "OK" or "Error=" and a reason.
class PROBE_RESULT_DATA : public ReadCharacteristicDescriptor {
 public:
  PROBE_RESULT_DATA() { CanRead = CanNotify = true; }
  static QString Result(QByteArrayView data);

  QString Uuid() const override;
  PropertyCollection Decode(QByteArrayView data) const override;
  QStringList Properties() const override;
};

}  // namespace Kavrel::Orvo::Probe
