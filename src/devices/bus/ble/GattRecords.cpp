#include "devices/bus/ble/GattRecords.h"

#include "devices/bus/ble/LEGuids.h"
#include "devices/bus/messages/Bytes.h"
#include "devices/bus/messages/PropertyNames.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {
namespace {

// What a detector sends while no laser hits it.
constexpr float NoLaser = 1'000'000;

}  // namespace

PropertyCollection FloatRecordDescriptor::Decode(QByteArrayView data) const {
  bool const isWhole = data.size() == m_Size;
  if (!isWhole && m_Damaged.Add()) {
    Log::Error("btle", u"Unit {0} has sent values of {1} bytes in place of {2} ({3} so far)", Unit, data.size(), m_Size,
               m_Damaged.Count());
  }
  PropertyCollection values;
  for (auto const& field : m_Fields) {
    float const value = isWhole ? ByteReader(data.sliced(field.Offset)).Read<float>() : NoLaser;
    values.Set(field.Property, value == NoLaser ? NoValue : double{value});
  }
  return values;
}

QStringList FloatRecordDescriptor::Properties() const {
  QStringList properties;
  for (auto const& field : m_Fields) properties << field.Property;
  return properties;
}

QKHANDLE_MEASUREMENT_DATA_CharacteristicDescriptor::QKHANDLE_MEASUREMENT_DATA_CharacteristicDescriptor()
    : FloatRecordDescriptor(LEGuids::QKHANDLE_MEASUREMENT_DATA, 16,
                            {{Property::Psd0X, 4}, {Property::Psd0Y, 8}, {Property::IncXY, 12}}) {}

QKHANDLE_PULVO_DATA_CharacteristicDescriptor::QKHANDLE_PULVO_DATA_CharacteristicDescriptor()
    : FloatRecordDescriptor(
          LEGuids::QKHANDLE_PULVO_DATA, 20,
          {{Property::Psd0Y, 0}, {Property::Psd1Y, 5}, {Property::Psd2Y, 10}, {Property::IncXY, 15}}) {}

QString QKHANDLE_NODE_STATUS_CharacteristicDescriptor::Uuid() const { return LEGuids::QKHANDLE_NODE_STATUS; }

PropertyCollection QKHANDLE_NODE_STATUS_CharacteristicDescriptor::Decode(QByteArrayView data) const {
  return {{Property::IsCharging, !data.empty() && (data.front() & 1) != 0}};
}

QStringList QKHANDLE_NODE_STATUS_CharacteristicDescriptor::Properties() const { return {Property::IsCharging}; }

QString BATTERY_DATA_CharacteristicDescriptor::Uuid() const { return LEGuids::QKHANDLE_BATTERY_DATA; }

PropertyCollection BATTERY_DATA_CharacteristicDescriptor::Decode(QByteArrayView data) const {
  if (data.empty()) return {{Property::BatteryPercentage, 0}};
  return {{Property::BatteryPercentage, double(static_cast<std::uint8_t>(data.front()))}};
}

QStringList BATTERY_DATA_CharacteristicDescriptor::Properties() const { return {Property::BatteryPercentage}; }

}  // namespace Kavrel::Orvo
