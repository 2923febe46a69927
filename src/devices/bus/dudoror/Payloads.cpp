#include "devices/bus/dudoror/Payloads.h"

#include "devices/bus/messages/Bytes.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo::Dudoror {
namespace {

// The code in front of each value. Devices use the code UInt8 for signed bytes, and Int8 for unsigned ones.
enum class PropertyType : std::uint8_t {
  None = 0,
  UInt8 = 1,
  Int8 = 2,
  UInt16 = 3,
  Int16 = 4,
  UInt32 = 5,
  Int32 = 6,
  Float32 = 7,
  OctetList = 8,
  String = 9
};

struct ValueWriter {
  QByteArray& Bytes;

  void operator()(std::int8_t value) { Number(PropertyType::UInt8, value); }
  void operator()(std::uint8_t value) { Number(PropertyType::Int8, value); }
  void operator()(std::uint16_t value) { Number(PropertyType::UInt16, value); }
  void operator()(std::int16_t value) { Number(PropertyType::Int16, value); }
  void operator()(std::uint32_t value) { Number(PropertyType::UInt32, value); }
  void operator()(std::int32_t value) { Number(PropertyType::Int32, value); }
  void operator()(double value) { Number(PropertyType::Float32, static_cast<float>(value)); }
  // Only devices write the length of a list or text; requests have none.
  void operator()(QByteArray const& value) {
    Code(PropertyType::OctetList);
    Bytes += value;
  }
  void operator()(QString const& value) {
    Code(PropertyType::String);
    Bytes += ToAscii(value);
  }
  template <class T>
  void operator()(T const&) {
    throw std::invalid_argument("Units don't know this kind of value");
  }

 private:
  void Code(PropertyType type) { Append(Bytes, static_cast<std::uint8_t>(type)); }
  template <class T>
  void Number(PropertyType type, T value) {
    Code(type);
    Append(Bytes, value);
  }
};

// Type code and value. Empty for the code that means no value.
std::optional<PropertyValue> ReadValue(ByteReader& reader) {
  switch (static_cast<PropertyType>(reader.Read<std::uint8_t>())) {
    case PropertyType::UInt8:
      return reader.Read<std::int8_t>();
    case PropertyType::Int8:
      return reader.Read<std::uint8_t>();
    case PropertyType::UInt16:
      return reader.Read<std::uint16_t>();
    case PropertyType::Int16:
      return reader.Read<std::int16_t>();
    case PropertyType::UInt32:
      return reader.Read<std::uint32_t>();
    case PropertyType::Int32:
      return reader.Read<std::int32_t>();
    case PropertyType::Float32: {
      double const value = reader.Read<float>();
      return std::isinf(value) ? NoValue : value;
    }
    case PropertyType::OctetList:
      return reader.Take(reader.Read<std::uint8_t>()).toByteArray();
    case PropertyType::String:
      return QString::fromLatin1(reader.Take(reader.Read<std::uint8_t>()));
    default:
      return std::nullopt;
  }
}

// Id, type code and value.
void ReadProperty(ByteReader& reader, PropertyMap<std::uint8_t>& properties) {
  auto const id = reader.Read<std::uint8_t>();
  auto const value = ReadValue(reader);
  if (!value) return;
  if (properties.Contains(id))
    Log::Warn("DudororMessageParser", u"Duplicate property found {0}, {1}", id, value->ToString());
  else
    properties.Set(id, *value);
}

DeviceFunction ReadFunction(ByteReader& reader) { return static_cast<DeviceFunction>(reader.Read<std::uint8_t>()); }

}  // namespace

QByteArray ReadRequestPayload(std::vector<DeviceFunction> const& functions) {
  QByteArray bytes;
  for (auto const function : functions) {
    Append(bytes, static_cast<std::uint8_t>(function));
    Append(bytes, std::uint8_t{0});
  }
  return bytes;
}

QByteArray ControlWriteRequestPayload(std::vector<FunctionPropertyUpdate> const& functions) {
  QByteArray bytes;
  for (auto const& function : functions) {
    QByteArray block;
    for (auto const& property : function.Properties) {
      Append(block, property.PropertyId);
      for (auto const& [id, value] : property.Parameters) {
        Append(block, id);
        std::visit(ValueWriter{block}, value.Value());
      }
    }
    Append(bytes, static_cast<std::uint8_t>(function.FunctionIdentifier));
    Append(bytes, static_cast<std::uint8_t>(block.size()));
    bytes += block;
  }
  return bytes;
}

ResponsePayload ResponsePayload::Fill(QByteArray const& bytes) {
  ByteReader reader(bytes);
  ResponsePayload response{static_cast<PayloadStatus>(reader.Read<std::uint8_t>())};
  if (response.Status == PayloadStatus::Nack) {
    response.ErrorCode = reader.Read<std::int32_t>();
    return response;
  }
  while (!reader.AtEnd()) {
    auto const start = reader.Position();
    FunctionPropertyUpdate function{ReadFunction(reader), {}};
    auto const end = start + reader.Read<std::uint8_t>();
    while (reader.Position() < end) {
      PropertyUpdate property{reader.Read<std::uint8_t>()};
      for (int count = reader.Read<std::uint8_t>(); count > 0; --count) ReadProperty(reader, property.Parameters);
      function.Properties.push_back(std::move(property));
    }
    response.Functions.push_back(std::move(function));
  }
  return response;
}

std::vector<FunctionDataUpdate> ReportPayload(QByteArray const& bytes) {
  ByteReader reader(bytes);
  reader.Read<std::uint8_t>();  // an unused status
  std::vector<FunctionDataUpdate> functions;
  while (!reader.AtEnd()) {
    FunctionDataUpdate function{ReadFunction(reader), {}};
    auto const start = reader.Position();
    auto const end = start + reader.Read<std::uint8_t>();
    while (reader.Position() < end) ReadProperty(reader, function.Values);
    functions.push_back(std::move(function));
  }
  return functions;
}

}  // namespace Kavrel::Orvo::Dudoror
