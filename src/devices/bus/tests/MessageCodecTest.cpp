#include "devices/bus/messages/MessageCodec.h"

#include <gtest/gtest.h>

namespace Kavrel::Orvo {

namespace {

QByteArray Hex(Message const& message) { return MessageBuilder::Encode(message).toHex(' '); }

template <class T>
T Copy(T const& message) {
  return *MessageFactory::Decode(MessageBuilder::Encode(message))->template As<T>();
}

TEST(MessageCodec, WritesTheKnownByteForms) {
  EXPECT_EQ(Hex(List(257, 5)), "01 01 00 00 05 00 00 00 01");
  EXPECT_EQ(MessageBuilder::GetSubscriberFilter(257).toHex(' '), "01 01 00 00");
  EXPECT_EQ(Hex(Error(1, 2, ErrorCode::Timeout, "late")), "01 00 00 00 02 00 00 00 0b 08");
  EXPECT_EQ(Hex(Read(0, 0, 1)), "00 00 00 00 00 00 00 00 04 01 00 00 00");
  EXPECT_EQ(Hex(LinkAvailable(0, 0, "ab", 2, ProtocolHint::Dudoror)),
            "00 00 00 00 00 00 00 00 07 02 61 62 02 00 00 00 05");
  EXPECT_EQ(Hex(Write(0, 0, 1, {{"d", QByteArray("abc")}})),
            "00 00 00 00 00 00 00 00 0d 01 00 00 00 01 01 64 08 03 00 61 62 63");
  EXPECT_EQ(Hex(Abort()), "");
}

TEST(MessageCodec, CopiesValuesWithTheirTypes) {
  QDateTime const noon(QDate(2024, 2, 29), QTime(12, 0, 0, 5));
  PropertyCollection const values{{"double", -1.5},
                                  {"text", "Gerät"},
                                  {"true", true},
                                  {"int", -7},
                                  {"local", noon},
                                  {"utc", noon.toUTC()},
                                  {"never", QDateTime()},
                                  {"bytes", QByteArray("\0\1\2", 3)},
                                  {"byte", std::uint8_t{255}},
                                  {"sbyte", std::int8_t{-1}},
                                  {"short", std::int16_t{-300}},
                                  {"ushort", std::uint16_t{65535}},
                                  {"uint", std::uint32_t{4000000000}}};
  Write const write(1, 2, 3, values);
  EXPECT_EQ(Copy(write).Values, values);
  EXPECT_EQ(Copy(write).Target, 3);
  EXPECT_THROW(Copy(Write(1, 2, 3, {{"type", UnitType::M}})), std::invalid_argument);
}

TEST(MessageCodec, CopiesFunctionMessagesWithTheirTypes) {
  FunctionRead read(1, 2, 3);
  read.FunctionProperties = {{DeviceFunction::Psd, {1, 2}}, {DeviceFunction::Battery, {}}};
  auto const readCopy = Copy(read);
  ASSERT_EQ(readCopy.FunctionProperties.size(), 2u);
  EXPECT_EQ(readCopy.FunctionProperties[0].Properties, (std::vector<std::uint8_t>{1, 2}));

  ControlWriteResponse response(1, 2);
  response.Succeeded = true;
  response.ErrorCode = -11;
  response.Functions = {{DeviceFunction::Laser, {{7, {{Action::Status, std::uint32_t{1}}}, 3}}}};
  auto const responseCopy = Copy(response);
  EXPECT_TRUE(responseCopy.Succeeded);
  EXPECT_EQ(responseCopy.ErrorCode, -11);
  auto const& property = responseCopy.Functions.at(0).Properties.at(0);
  EXPECT_EQ(property.PropertyId, 7);
  EXPECT_EQ(property.NumberOfParameters(), 3);
  EXPECT_EQ(property.Parameters, (PropertyMap<std::uint8_t>{{Action::Status, std::uint32_t{1}}}));
}

TEST(MessageCodec, RefusesTextsAndListsThatAreTooLong) {
  EXPECT_THROW(Copy(Read(1, 2, 3, {QString(256, 'x')})), std::length_error);
  EXPECT_THROW(Copy(Write(1, 2, 3, {{"long", QByteArray(65536, 'x')}})), std::length_error);
}

TEST(MessageCodec, NeverReadsPastTheEnd) {
  FunctionReadResponse response(1, 2);
  response.Data = {{DeviceFunction::Psd, {{1, 2.0}}}};
  response.Control = {{DeviceFunction::Laser, {{7, {{1, "on"}}, {}}}}};
  auto const bytes = MessageBuilder::Encode(response);
  EXPECT_NO_THROW(MessageFactory::Decode(bytes));
  for (int length = 0; length < bytes.size(); ++length) {
    EXPECT_ANY_THROW(MessageFactory::Decode(QByteArrayView(bytes).first(length))) << length;
  }
  EXPECT_ANY_THROW(MessageFactory::Decode(QByteArray(8, 0) + '\x13'));
}

}  // namespace

}  // namespace Kavrel::Orvo
