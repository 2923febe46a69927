#pragma once

#include "devices/bus/manager/PropertyDescriptor.h"
#include "foundation/FaultCounter.h"

namespace Kavrel::Orvo {

// The live values and the state that devices send in GATT characteristics of their own. The bus that registers a record
// says whether the device lets it be read.

// Floating-point values at fixed offsets. They come by notification only. A record of another size holds no values.
class FloatRecordDescriptor : public CharacteristicDescriptor {
 public:
  MessagePtr GetMessage() override { return nullptr; }
  QString Uuid() const override { return m_Uuid; }
  PropertyCollection Decode(QByteArrayView data) const override;
  QStringList Properties() const override;

  std::int32_t Unit = -1;  // the device's serial number, for the log

 protected:
  struct Field {
    QString Property;
    int Offset;
  };
  FloatRecordDescriptor(QString const& uuid, qsizetype size, std::vector<Field> fields)
      : m_Uuid(uuid), m_Size(size), m_Fields(std::move(fields)) {}

 private:
  QString const m_Uuid;
  qsizetype const m_Size;
  std::vector<Field> const m_Fields;
  mutable FaultCounter m_Damaged;
};

// Of a detector: where the laser hits its PSD, and its angle.
class QKHANDLE_MEASUREMENT_DATA_CharacteristicDescriptor : public FloatRecordDescriptor {
 public:
  QKHANDLE_MEASUREMENT_DATA_CharacteristicDescriptor();
};

// Of the belt-alignment device, which has three PSDs.
class QKHANDLE_PULVO_DATA_CharacteristicDescriptor : public FloatRecordDescriptor {
 public:
  QKHANDLE_PULVO_DATA_CharacteristicDescriptor();
};

class QKHANDLE_NODE_STATUS_CharacteristicDescriptor : public ReadCharacteristicDescriptor {
 public:
  QString Uuid() const override;
  PropertyCollection Decode(QByteArrayView data) const override;
  QStringList Properties() const override;
};

class BATTERY_DATA_CharacteristicDescriptor : public ReadCharacteristicDescriptor {
 public:
  BATTERY_DATA_CharacteristicDescriptor() { CanRead = CanNotify = true; }
  QString Uuid() const override;
  PropertyCollection Decode(QByteArrayView data) const override;
  QStringList Properties() const override;
};

}  // namespace Kavrel::Orvo
