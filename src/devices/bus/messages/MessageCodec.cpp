#include "devices/bus/messages/MessageCodec.h"

#include <limits>
#include <tuple>

#include "devices/bus/messages/Bytes.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo {
namespace {

constexpr qint64 TicksAtEpoch = 621355968000000000;  // 100 ns since the year 1
constexpr qint64 TicksPerMillisecond = 10000;

// Writer and Reader have the same operations, so that the fields of each kind are listed once for both directions.
class Writer {
 public:
  static constexpr bool IsReading = false;
  QByteArray Bytes;

  template <class Wire, class T>
  void Number(T const& value) {
    Append(Bytes, static_cast<Wire>(value));
  }

  void ShortText(QString const& text) {
    Count<std::uint8_t>(text.size());
    Bytes.append(ToAscii(text));
  }

  template <class List, class ItemFields>
  void Counted(List const& list, ItemFields fields) {
    Count<std::int32_t>(std::ssize(list));
    UntilEnd(list, fields);
  }

  template <class List, class ItemFields>
  void UntilEnd(List const& list, ItemFields fields) {
    for (auto const& item : list) fields(const_cast<typename List::value_type&>(item));
  }

  template <class Key>
  void Values(PropertyMap<Key> const& values) {
    Count<std::uint8_t>(std::ssize(values));
    for (auto const& [key, value] : values) {
      if constexpr (std::is_same_v<Key, QString>)
        ShortText(key);
      else
        ShortText(QString::number(key));
      Value(value);
    }
  }

 private:
  template <class Wire>
  void Count(qsizetype count) {
    if (count > std::numeric_limits<Wire>::max()) throw std::length_error("Too long for a message");
    Number<Wire>(count);
  }

  void LongBytes(QByteArray const& bytes) {
    Count<std::uint16_t>(bytes.size());
    Bytes.append(bytes);
  }

  void Value(PropertyValue const& value) {
    Number<std::uint8_t>(value.Type());
    std::visit(
        [&]<class T>(T const& held) {
          if constexpr (std::is_same_v<T, bool>)
            Number<std::uint8_t>(held);
          else if constexpr (std::is_arithmetic_v<T>)
            Number<T>(held);
          else if constexpr (std::is_same_v<T, QString>)
            LongBytes(held.toUtf8());
          else if constexpr (std::is_same_v<T, QByteArray>)
            LongBytes(held);
          else if constexpr (std::is_same_v<T, QDateTime>)
            DateTime(held);
          else
            throw std::invalid_argument("No byte form for " + EnumName(value.Type()).toStdString());
        },
        value.Value());
  }

  // The upper two bits say whether the time is UTC (1) or local time (2). A null date is zero.
  void DateTime(QDateTime const& time) {
    quint64 const kind = time.timeSpec() == Qt::UTC ? 1 : 2;
    auto const ticks = static_cast<quint64>(time.toMSecsSinceEpoch() * TicksPerMillisecond + TicksAtEpoch);
    Number<quint64>(time.isValid() ? ticks | kind << 62 : 0);
  }
};

class Reader {
 public:
  static constexpr bool IsReading = true;

  explicit Reader(QByteArrayView bytes) : m_Bytes(bytes) {}

  template <class Wire, class T>
  void Number(T& value) {
    value = static_cast<T>(m_Bytes.Read<Wire>());
  }

  void ShortText(QString& text) { text = QString::fromLatin1(m_Bytes.Take(m_Bytes.Read<std::uint8_t>())); }

  template <class List, class ItemFields>
  void Counted(List& list, ItemFields fields) {
    for (auto count = m_Bytes.Read<std::int32_t>(); count > 0; --count) fields(list.emplace_back());
  }

  template <class List, class ItemFields>
  void UntilEnd(List& list, ItemFields fields) {
    while (!m_Bytes.AtEnd()) fields(list.emplace_back());
  }

  template <class Key>
  void Values(PropertyMap<Key>& values) {
    for (int count = m_Bytes.Read<std::uint8_t>(); count > 0; --count) {
      QString name;
      ShortText(name);
      Key key{};
      if constexpr (std::is_same_v<Key, QString>)
        key = name;
      else
        key = Parsed(name);
      if (values.Contains(key)) throw std::invalid_argument("A message holds a value twice");
      values.Set(key, Value());
    }
  }

 private:
  static std::uint8_t Parsed(QString const& text) {
    bool isNumber = false;
    auto const number = text.toUInt(&isNumber);
    if (!isNumber || number > 255) throw std::invalid_argument("A message holds a parameter without number");
    return static_cast<std::uint8_t>(number);
  }

  PropertyValue Value() {
    auto const type = m_Bytes.Read<std::uint8_t>();
    switch (static_cast<PropertyValueType>(type)) {
      case PropertyValueType::Double:
        return m_Bytes.Read<double>();
      case PropertyValueType::String:
        return QString::fromUtf8(m_Bytes.Take(m_Bytes.Read<std::uint16_t>()));
      case PropertyValueType::Boolean:
        return m_Bytes.Read<std::uint8_t>() != 0;
      case PropertyValueType::Int32:
        return m_Bytes.Read<std::int32_t>();
      case PropertyValueType::DateTime:
        return DateTime(m_Bytes.Read<quint64>());
      case PropertyValueType::ByteArray:
        return m_Bytes.Take(m_Bytes.Read<std::uint16_t>()).toByteArray();
      case PropertyValueType::Byte:
        return m_Bytes.Read<std::uint8_t>();
      case PropertyValueType::SByte:
        return m_Bytes.Read<std::int8_t>();
      case PropertyValueType::Short:
        return m_Bytes.Read<std::int16_t>();
      case PropertyValueType::UShort:
        return m_Bytes.Read<std::uint16_t>();
      case PropertyValueType::UInt32:
        return m_Bytes.Read<std::uint32_t>();
      default:
        throw std::invalid_argument("A message holds a value of the unknown kind " + std::to_string(type));
    }
  }

  static QDateTime DateTime(quint64 binary) {
    if (binary == 0) return {};
    auto const ticks = static_cast<qint64>(binary << 2 >> 2);
    auto const time = QDateTime::fromMSecsSinceEpoch((ticks - TicksAtEpoch) / TicksPerMillisecond, Qt::UTC);
    return binary >> 62 == 2 ? time.toLocalTime() : time;
  }

  ByteReader m_Bytes;
};

void Fields(auto& archive, Resource& resource) {
  archive.template Number<std::int32_t>(resource.SerialNumber);
  archive.Values(resource.Properties);
}

void Fields(auto& archive, PropertyUpdate& update) {
  archive.template Number<std::uint8_t>(update.PropertyId);
  auto number = update.NumberOfParameters();
  archive.template Number<std::uint8_t>(number);
  if constexpr (std::remove_reference_t<decltype(archive)>::IsReading) update.AnnouncedParameters = number;
  archive.Values(update.Parameters);
}

void Fields(auto& archive, std::vector<FunctionPropertyUpdate>& functions) {
  archive.Counted(functions, [&](FunctionPropertyUpdate& function) {
    archive.template Number<std::uint8_t>(function.FunctionIdentifier);
    archive.Counted(function.Properties, [&](PropertyUpdate& update) { Fields(archive, update); });
  });
}

void Fields(auto&, List&) {}
void Fields(auto&, InterfaceAddedEv&) {}
void Fields(auto& archive, Error& error) { archive.template Number<std::uint8_t>(error.Code); }
void Fields(auto& archive, ConnectR& connected) { Fields(archive, connected.Resource); }
void Fields(auto& archive, AddInterface& added) { archive.ShortText(added.PairAddress); }
void Fields(auto& archive, LinkAvailableR& ready) { archive.template Number<std::int32_t>(ready.LinkId); }
void Fields(auto& archive, DisconnectedEvt& gone) { archive.template Number<std::int32_t>(gone.Resource); }

void Fields(auto& archive, ListR& list) {
  archive.UntilEnd(list.Resources, [&](Resource& resource) { Fields(archive, resource); });
}

void Fields(auto& archive, Connect& connect) {
  archive.template Number<std::int32_t>(connect.Target);
  archive.template Number<std::int32_t>(connect.InterfaceId);
  archive.ShortText(connect.Path);
}

void Fields(auto& archive, LinkAvailable& link) {
  archive.ShortText(link.PairAddress);
  archive.template Number<std::int32_t>(link.LinkId);
  archive.template Number<std::uint8_t>(link.Hint);
}

void Fields(auto& archive, Read& read) {
  archive.template Number<std::int32_t>(read.Target);
  archive.UntilEnd(read.Properties, [&](QString& name) { archive.ShortText(name); });
}

void Fields(auto& archive, Write& write) {
  archive.template Number<std::int32_t>(write.Target);
  archive.Values(write.Values);
}

void Fields(auto& archive, Reply& reply) {
  archive.template Number<std::int32_t>(reply.Target);
  archive.Values(reply.Values);
}

void Fields(auto& archive, FunctionRead& read) {
  archive.template Number<std::int32_t>(read.Target);
  archive.Counted(read.FunctionProperties, [&](FunctionPropertyRequest& request) {
    archive.template Number<std::uint8_t>(request.FunctionIdentifier);
    archive.Counted(request.Properties, [&](std::uint8_t& id) { archive.template Number<std::uint8_t>(id); });
  });
}

void Fields(auto& archive, FunctionReadResponse& response) {
  archive.template Number<std::int32_t>(response.Target);
  archive.Counted(response.Data, [&](FunctionDataUpdate& update) {
    archive.template Number<std::uint8_t>(update.FunctionIdentifier);
    archive.Values(update.Values);
  });
  Fields(archive, response.Control);
  Fields(archive, response.Configuration);
}

void Fields(auto& archive, ControlWriteRequest& write) {
  archive.template Number<std::int32_t>(write.Target);
  Fields(archive, write.Functions);
}

void Fields(auto& archive, ControlWriteResponse& response) {
  archive.template Number<std::int32_t>(response.Target);
  archive.template Number<std::uint8_t>(response.Succeeded);
  archive.template Number<std::int32_t>(response.ErrorCode);
  Fields(archive, response.Functions);
}

template <class M, std::uint8_t TypeByte>
struct Kind {
  using MessageType = M;
  static constexpr std::uint8_t Type = TypeByte;
};

// A message is written as the first kind that matches: list derived kinds before their bases.
using Kinds = std::tuple<Kind<FunctionRead, 15>, Kind<Read, 4>, Kind<ControlWriteRequest, 17>, Kind<Write, 13>,
                         Kind<FunctionReadResponse, 16>, Kind<ReadR, 5>, Kind<ControlWriteResponse, 18>,
                         Kind<WriteR, 14>, Kind<Error, 11>, Kind<List, 1>, Kind<ListR, 2>, Kind<ConnectR, 3>,
                         Kind<Connect, 12>, Kind<AddInterface, 6>, Kind<LinkAvailable, 7>, Kind<LinkAvailableR, 9>,
                         Kind<InterfaceAddedEv, 8>, Kind<DisconnectedEvt, 10>>;

// Calls the function with each kind until it returns true.
template <class Function>
void ForKinds(Function function) {
  std::apply([&](auto... kinds) { (function(kinds) || ...); }, Kinds());
}

}  // namespace

QByteArray MessageBuilder::Encode(Message const& message) {
  Writer writer;
  ForKinds([&]<class K>(K) {
    auto const* known = message.As<typename K::MessageType>();
    if (!known) return false;
    writer.Bytes.reserve(128);
    writer.Number<std::int32_t>(message.Id);
    writer.Number<std::int32_t>(message.SequenceNumber);
    writer.Number<std::uint8_t>(K::Type);
    // The writer does not change the message.
    Fields(writer, const_cast<typename K::MessageType&>(*known));
    return true;
  });
  return writer.Bytes;
}

std::shared_ptr<Message> MessageFactory::Decode(QByteArrayView bytes) {
  Reader reader(bytes);
  std::int32_t id, sequenceNumber;
  std::uint8_t type;
  reader.Number<std::int32_t>(id);
  reader.Number<std::int32_t>(sequenceNumber);
  reader.Number<std::uint8_t>(type);
  std::shared_ptr<Message> message;
  ForKinds([&]<class K>(K) {
    if (type != K::Type) return false;
    auto known = std::make_shared<typename K::MessageType>(id, sequenceNumber);
    Fields(reader, *known);
    message = std::move(known);
    return true;
  });
  if (!message) throw std::invalid_argument("No message has the type " + std::to_string(type));
  return message;
}

QByteArray MessageBuilder::GetSubscriberFilter(std::int32_t appId) {
  QByteArray bytes;
  Append(bytes, appId);
  return bytes;
}

std::shared_ptr<Message> Message::Clone() const {
  std::shared_ptr<Message> copy;
  ForKinds([&]<class K>(K) {
    auto const* known = As<typename K::MessageType>();
    if (known) copy = std::make_shared<typename K::MessageType>(*known);
    return known != nullptr;
  });
  if (!copy) throw std::logic_error("This kind of message is not passed on");
  return copy;
}

}  // namespace Kavrel::Orvo
