#include "devices/bus/dudoror/DudororMessageParser.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Kavrel::Orvo::Dudoror {

namespace {

QByteArray Hex(char const* text) { return QByteArray::fromHex(text); }

class DudororMessageParserTest : public testing::Test {
 protected:
  // As a device sends the payload.
  MessagePtr Receive(Channel channel, Operation operation, char const* payload) {
    MessagePtr message;
    for (auto const& [uuid, data] : MakePackages(channel, operation, 5, Hex(payload), 20)) {
      EXPECT_FALSE(message);
      message = Parser.TryDecodeMessage(uuid, data);
    }
    return message;
  }
  MessagePtr Receive(Channel channel, char const* bytes) {
    return Parser.TryDecodeMessage(Channels[static_cast<int>(channel)], Hex(bytes));
  }

  DudororMessageParser Parser;
};

TEST_F(DudororMessageParserTest, EncodesRequests) {
  auto const all = [this](Message const& message) {
    QStringList texts;
    for (auto const& package : Parser.EncodeMessage(message)) texts << package.Data.toHex(' ');
    return texts.join(" | ");
  };
  ControlWriteRequest write(1, 5);
  write.Functions = {{DeviceFunction::Laser, {{2, {{0, std::int8_t{1}}}}}}};
  EXPECT_EQ(all(write), "11 57 06 05 00 04 04 02 00 01 01");
  write.Functions = {{DeviceFunction::Node, {{3, {{1, "ABC"}, {2, 1.0}, {3, QByteArray("xy")}, {4, 7}}}}}};
  EXPECT_EQ(all(write), "21 57 18 05 00 00 16 03 01 09 41 42 43 02 07 00 00 80 3f 03 | 22 08 78 79 04 06 07 00 00 00");
  write.Functions = {{DeviceFunction::Node, {{3, {{1, "Ä"}}}}}};
  EXPECT_EQ(all(write), "11 57 06 05 00 00 04 03 01 09 3f");
  EXPECT_EQ(all(ControlReadRequest(1, 40000, {DeviceFunction::Node, DeviceFunction::Operation})),
            "11 52 04 41 1c 00 00 64 00");
  EXPECT_EQ(Parser.EncodeMessage(ConfigurationReadRequest(1, 2, DeviceFunction::Psd))[0].DataIdentifier,
            Channels[static_cast<int>(Channel::Configuration)]);
  EXPECT_TRUE(Parser.EncodeMessage(Read(1, 2)).empty());
  write.Functions = {{DeviceFunction::Node, {{3, {{1, true}}}}}};
  EXPECT_THROW(Parser.EncodeMessage(write), std::invalid_argument);
  write.Functions = {{DeviceFunction::Node, {{3, {{1, QByteArray(260, 'x')}}}}}};
  EXPECT_THROW(Parser.EncodeMessage(write), std::length_error);
}

TEST_F(DudororMessageParserTest, ReadsResponsesByChannelAndOperation) {
  auto const message = Receive(Channel::Control, Operation::Read, "0102070701000101");
  auto const* const read = message->As<ControlReadResponse>();
  ASSERT_TRUE(read && !message->As<ControlEventResponse>());
  EXPECT_EQ(message->SequenceNumber, 5);
  EXPECT_TRUE(read->Succeeded && read->IsComplete);
  ASSERT_EQ(read->Functions.size(), 1u);
  EXPECT_EQ(read->Functions[0].FunctionIdentifier, DeviceFunction::Inclinometer);
  EXPECT_EQ(read->Functions[0].Properties[0].PropertyId, 7);
  EXPECT_EQ(read->Functions[0].Properties[0].Parameters, (PropertyMap<std::uint8_t>{{0, std::int8_t{1}}}));

  auto const refused = Receive(Channel::Control, Operation::Write, "00F5FFFFFF");
  auto const* const write = refused->As<ControlWriteResponse>();
  ASSERT_TRUE(write);
  EXPECT_FALSE(write->Succeeded || write->IsComplete);
  EXPECT_EQ(write->ErrorCode, static_cast<int>(Dudoror::ErrorCode::TypeMismatch));

  EXPECT_TRUE(Receive(Channel::Control, Operation::Event, "01")->As<ControlEventResponse>());
  auto const partial = Receive(Channel::Configuration, Operation::Read, "02");
  EXPECT_TRUE(partial->As<ConfigurationResponse>()->Succeeded);
  EXPECT_FALSE(partial->As<ConfigurationResponse>()->IsComplete);
}

TEST_F(DudororMessageParserTest, ReadsReports) {
  // A battery with a charge, reported twice; a PSD with an infinite value, a text, a list, and a missing value.
  auto const message =
      Receive(Channel::Report, Operation::Event,
              "01 03 07 05 01 64 05 01 63 01 13 01 07 00 00 80 7f 02 09 03 41 42 43 03 08 01 ff 04 00");
  auto const& updates = message->As<DataUpdate>()->Updates;
  ASSERT_EQ(updates.size(), 2u);
  EXPECT_EQ(updates[0].Values, (PropertyMap<std::uint8_t>{{5, std::int8_t{100}}}));
  EXPECT_EQ(updates[1].Values, (PropertyMap<std::uint8_t>{{1, std::nan("")}, {2, "ABC"}, {3, QByteArray("\xff")}}));
}

TEST_F(DudororMessageParserTest, IgnoresInvalidData) {
  struct {
    char const* What;
    char const* Bytes;
  } const cases[] = {
      {"nothing", ""},
      {"a short header", "11 52 00 05"},
      {"a continuation without a beginning", "22 01"},
      {"another length than told", "11 52 02 05 00 01"},
      {"no payload", "11 52 00 05 00"},
      {"a block longer than the payload", "11 52 03 05 00 01 02 ff"},
      {"a value that ends too early", "11 52 07 05 00 01 02 07 07 01 00 06"},
      {"a text longer than the payload", "11 52 08 05 00 01 02 08 07 01 00 09 ff"},
      {"a short refusal", "11 52 02 05 00 00 f5"},
  };
  for (auto const& [what, bytes] : cases) EXPECT_FALSE(Receive(Channel::Control, bytes)) << what;
  EXPECT_FALSE(Parser.TryDecodeMessage("somewhere", Hex("11 52 01 05 00 01")));

  // A new first fragment replaces an unfinished message; fragments may arrive out of order, and twice.
  Receive(Channel::Control, "21 52 09 05 00 01");
  EXPECT_FALSE(Receive(Channel::Control, "31 52 08 05 00 01 02"));
  EXPECT_FALSE(Receive(Channel::Control, "33 00 01 01"));
  EXPECT_FALSE(Receive(Channel::Control, "33 00 01 01"));
  auto const message = Receive(Channel::Control, "32 07 07 01");
  ASSERT_TRUE(message);
  EXPECT_EQ(message->As<ControlReadResponse>()->Functions[0].Properties[0].PropertyId, 7);
}

}  // namespace

}  // namespace Kavrel::Orvo::Dudoror
