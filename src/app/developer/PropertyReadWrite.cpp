#include "app/developer/PropertyReadWrite.h"

#include "platform/CompositeFormat.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo {
namespace {

constexpr double RepeatInterval = 0.1;  // s

QString TextOf(PropertyValue const& value) {
  if (value.Type() != PropertyValueType::Double) return value.ToString();
  double const number = value.UnboxDouble();
  return std::isnan(number) ? QString("---") : Format(u"{0:F4}", number);
}

// Empty when the text is not a value of that type.
std::optional<PropertyValue> Parse(QString const& text, QString const& type) {
  bool isNumber = true;
  std::optional<PropertyValue> value;
  if (type == u"Double") value = text.toDouble(&isNumber);
  if (type == u"Int32") value = std::int32_t{text.toInt(&isNumber)};
  if (type == u"Boolean") value = text == u"1" || text.toLower() == u"true";
  if (type == u"String") value = text;
  return isNumber ? value : std::nullopt;
}

}  // namespace

PropertyReadWrite::PropertyReadWrite(IMessageProxy& proxy) : m_Proxy(proxy) {
  m_Messages = proxy.MessageReceived.Subscribe([this](MessagePtr const& message) { OnMessage(*message); });
}

void PropertyReadWrite::SetIsRepeating(bool isRepeating) {
  if (isRepeating == IsRepeating()) return;
  if (isRepeating)
    m_Repeating = m_Proxy.Frames().Repeat([this] { Read(); }, RepeatInterval);
  else
    m_Proxy.Frames().Cancel(std::exchange(m_Repeating, 0));
  NotifyPropertyChanged("IsRepeating");
}

void PropertyReadWrite::Read() {
  m_Proxy.SendMessage(std::make_shared<Orvo::Read>(m_Proxy.AppId(), m_Proxy.GetNextSequenceNumber(), Serial(),
                                                   QStringList{Property()}));
}

void PropertyReadWrite::Write() {
  auto const value = Parse(NewValue(), Type());
  if (!value) return;
  m_Proxy.SendMessage(std::make_shared<Orvo::Write>(m_Proxy.AppId(), m_Proxy.GetNextSequenceNumber(), Serial(),
                                                    PropertyCollection{{Property(), *value}}));
}

void PropertyReadWrite::OnMessage(Message const& message) {
  auto const* const reply = message.As<Reply>();
  auto const* const value = reply && reply->Target == Serial() ? reply->Values.Get(Property()) : nullptr;
  if (!value) return;
  SetType(EnumName(value->Type()));
  SetValue(TextOf(*value));
}

}  // namespace Kavrel::Orvo
