#include "devices/bus/probe/ProbeDescriptors.h"

#include <QRegularExpression>

#include "devices/bus/ble/LEGuids.h"
#include "devices/bus/messages/PropertyNames.h"
#include "foundation/Log.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo::Probe {

enum class ProbeResultData {
  INCORRECT_FREQ_LESSTHEN_125HZ = -1,
  INCORRECT_PASSES_LESSTHEN_1 = -2,
  BDU_CALRANGE_ERROR = -3,
  ISO1_RCALANGE_ERROR = -4,
  ISO2_CALRANGE_ERROR = -5,
  NO_SENSOR_FOUND = -6,
  NO_PARAMETER_FOUND = -7
};

}  // namespace Kavrel::Orvo::Probe

template <>
struct Kavrel::Orvo::EnumRange<Kavrel::Orvo::Probe::ProbeResultData> {
  static constexpr int First = -7;
  static constexpr int Last = -1;
};

namespace Kavrel::Orvo::Probe {
namespace {

// Also takes thousands separators, a currency sign, a trailing sign, and parentheses for a negative number.
double ToDouble(QString text) {
  text = text.remove(u'¤').trimmed();
  if (text.startsWith('(') && text.endsWith(')')) text = '-' + text.sliced(1).chopped(1);
  if (text.endsWith('-') || text.endsWith('+')) text = text.back() + text.chopped(1);
  bool isNumber = false;
  double const value = text.remove(',').toDouble(&isNumber);
  return isNumber && std::isfinite(value) ? value : NoValue;
}

}  // namespace

CommandDescriptor::CommandDescriptor(QString uuid, QString property, QByteArray text)
    : m_Uuid(std::move(uuid)), m_Property(std::move(property)), m_Text(std::move(text)) {
  CanWrite = true;
}

MessagePtr CommandDescriptor::GetMessage() {
  auto text = m_Text;
  if (text.endsWith('=')) {
    // UnboxInt would read a text as 0, and the probe would accept that.
    if (WriteValue->Type() != PropertyValueType::Int32) throw std::runtime_error("Cannot convert serialnumber to int");
    text += QByteArray::number(WriteValue->UnboxInt());
  }
  auto message = std::make_shared<WriteLECharacteristicValue>(m_Uuid, text);
  message->SequenceNumber = CommandNumber;
  return message;
}

ProbeCharacteristicDescriptor::ProbeCharacteristicDescriptor(QString uuid, QString property, PropertyValue fallback)
    : m_Uuid(std::move(uuid)), m_Property(std::move(property)), m_Fallback(std::move(fallback)) {
  CanNotify = true;
}

std::optional<int> ProbeCharacteristicDescriptor::Mark(QByteArrayView data) {
  bool isMark = false;
  int const mark = QString::fromUtf8(data).section(' ', 0, 0).mid(1).toInt(&isMark);
  return isMark && mark != -1 ? std::optional(mark) : std::nullopt;
}

PropertyCollection ProbeCharacteristicDescriptor::Decode(QByteArrayView data) const {
  auto const text = QString::fromUtf8(data).section(' ', 1, 1);
  if (m_Fallback.Type() == PropertyValueType::Double) return {{m_Property, ToDouble(text)}};
  double const value = ToDouble(text);
  bool const isWhole = value == std::trunc(value) && std::abs(value) <= std::numeric_limits<int>::max();
  return {{m_Property, isWhole ? PropertyValue(static_cast<int>(value)) : m_Fallback}};
}

QString PROBE_RPM::Uuid() const { return LEGuids::probe_RPM; }

PropertyCollection PROBE_RPM::Decode(QByteArrayView data) const {
  if (data.isEmpty()) Log::Error("Probe", u"PROBE_RPM_CharacteristicDescriptor. Invalid size = 0");
  return {{Property::VibrometerRpm, ToDouble(QString::fromUtf8(data).trimmed())}};
}

QStringList PROBE_RPM::Properties() const { return {Property::VibrometerRpm}; }

QString PROBE_RESULT_DATA::Result(QByteArrayView data) {
  if (data.size() < 2) return "Error=Invalid size";
  auto const text = QString::fromUtf8(data).toUpper();
  if (text.contains(u"OK")) return "OK";
  static QRegularExpression const number("-?[0-9]");
  auto const match = number.match(text);
  if (!text.contains(u"ERROR") || !match.hasMatch()) return "Error=Error parse result data string";
  return "Error=" + EnumName(static_cast<ProbeResultData>(match.captured().toInt()));
}

QString PROBE_RESULT_DATA::Uuid() const { return LEGuids::probe_RESULTDATA; }

PropertyCollection PROBE_RESULT_DATA::Decode(QByteArrayView data) const {
  return {{Property::VibrometerResultData, Result(data)}};
}

QStringList PROBE_RESULT_DATA::Properties() const { return {Property::VibrometerResultData}; }

}  // namespace Kavrel::Orvo::Probe
