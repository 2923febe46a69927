#include "devices/bus/vexa/Round.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "ScriptedVexaUnit.h"
#include "devices/bus/messages/PropertyNames.h"
#include "testing/Fuzz.h"

namespace Kavrel::Orvo::Vexa {

namespace {

QByteArray FromHex(char const* text) { return QByteArray::fromHex(text); }

TEST(VexaFrames, AreEncoded) {
  using namespace VexaMessageFactory;
  using T = VexaMessageType;
  QByteArray const code = "AB";
  std::pair<SRecord, char const*> const cases[] = {
      {MakeParameterlessGlobal(T::Inf), "R0030101FA"},
      {MakeParameterlessGlobal(T::Rvf), "R0030102F9"},
      {MakeIncoRequest(1234, T::Rwsn, HWMask()), "R0080A43D204000000D4"},
      {MakeIncoRequest(1234, T::Lde, {HWBit::LASP, HWBit::LASL}), "R0090A09D2040000802865"},
      {MakeIncoRequest(1234, T::Rwem, FromHex("00AB")), "R0090271D204000000AB02"},
      {MakeSeacRequestWithPayload(1234, code, T::Rwmd, FromHex("02")), "R00A0474D204000041420222"},
      {MakeSeacRequestWithFloatData(1234, code, T::Rwsv, {{HWBit::PS0X, 2.0}, {HWBit::PS0Y, 1.0}}),
       "R0120C50D20400004142030000803F0000004036"},
  };
  for (auto const& [frame, text] : cases) {
    EXPECT_EQ(frame.Encode(false), text);
    for (bool const binary : {false, true}) {
      auto const encoded = frame.Encode(binary);
      auto const [state, decoded, size] = SRecord::Decode(encoded + "rest");
      ASSERT_EQ(state, SRecord::State::Whole);
      EXPECT_EQ(size, encoded.size());
      EXPECT_EQ(std::tie(decoded.StartCode, decoded.Address, decoded.Data),
                std::tie(frame.StartCode, frame.Address, frame.Data));
    }
  }
  EXPECT_EQ(MakeParameterlessGlobal(T::Inf).Encode(true), FromHex("42030101FA"));
  HWMask mask{HWBit::PS0Y, HWBit::PS0X, HWBit::DISV};
  EXPECT_EQ(mask.EncodedMask(), FromHex("83808001"));
  mask.EMTY = 0x3A;
  EXPECT_EQ(mask.EncodedMask(), FromHex("838680013A"));
  mask.Remove(HWBit::DISV);
  EXPECT_EQ(mask.EncodedMask(), FromHex("83063A"));
  EXPECT_THROW((SRecord{.Data = QByteArray(253, 'x')}.Encode(true)), std::length_error);
}

PropertyCollection Decode(int controlWord, char const* payload) {
  auto const response = VexaResponse::Decode(
      {SRecord::Response, static_cast<std::uint16_t>(controlWord), FromHex("D2040000") + FromHex(payload)});
  if (!response) return {{"nothing", true}};
  EXPECT_EQ(response->Serial, 1234);
  return response->Properties;
}

TEST(VexaResponses, AreDecodedIntoProperties) {
  struct {
    int ControlWord;
    char const* Payload;
    PropertyCollection Properties;
  } const cases[] = {
      {0, "00", {{"nothing", true}}},
      {2, "", {}},
      {2, "03 0000803F 00000040", {{Property::Psd0Y, 1.0}, {Property::Psd0X, 2.0}}},
      {2, "8306 3A 0000803F 8096184A", {{Property::Psd0Y, 1.0}, {Property::Psd0X, NoValue}}},
      {2, "80800C 0000803F 00000040", {{Property::Psd2X, 1.0}, {Property::Psd2Y, 2.0}}},
      {2, "18 0000803F 0000", {{Property::IncZX, 1.0}, {Property::IncZY, NoValue}}},
      {9, "8028 01", {{"p.laser.enable", 1}}},
      {25,
       "00 0100 FFFF 0200 03000000 04 05",
       {{"p.adapter.voltage", 1},
        {"p.battery.voltage", -1},
        {"p.battery.current", 2},
        {"p.battery.abscapacity", 3},
        {"p.battery.relcapacity", 4},
        {"p.charger.status", 5}}},
      {32, "00 AA", {{"p.swdla.boot", 170}}},
      {32, "00 03", {{"p.swdla.state", 3}}},
      {67, "", {{"p.global.serial_number", 1234}}},
      {80, "02 0000803F", {{Property::Psd0X_Scale, 1.0}}},
      {109, "07 4142", {{"p.diagnostics.dataset", 7}, {"p.diagnostics.taggeddata", "AB"}}},
      {113,
       "00 01 0200 0300 0400 0500",
       {{"p.em.state", 1}, {"p.em.id", 2}, {"p.em.size", 3}, {"p.em.pagesize", 4}, {"p.em.sectorsize", 5}}},
      {113, "03 02000000 0FAB", {{"p.em.data", "0FAB"}}},
      {113, "03 C8000000 0FAB", {{"p.em.data", ""}}},
      {113, "03 FFFFFFFF 0FAB", {{"p.em.data", ""}}},
      {113, "05 01 07", {{"p.em.checksum", "1, 7"}}},
      {0x0200 + 113, "05 02 2C010000", {{"p.em.checksum", "2, 300"}}},
      {0x0200 + 113, "05 00", {{"p.em.checksum", "0,0"}}},
      {115, "00 01 02 03 04", {{"p.ci.tot", 1}, {"p.ci.static", 2}, {"p.ci.dynamic", 3}, {"p.ci.cmd", 4}}},
      {116, "01", {}},
      {116, "01 02", {{"mode", 1}, {"currentMode", 2}}},
  };
  for (auto const& [controlWord, payload, properties] : cases) {
    EXPECT_EQ(Decode(controlWord, payload), properties) << controlWord << ": " << payload;
  }
}

TEST(VexaResponses, ContainTheDevicesTypeAndState) {
  // mask and type | version | network | mV | mA | time | temperature | percent
  auto const with = [](char const* payload, QString const& name) { return Decode(1, payload).ValueOr(name, "none"); };
  EXPECT_EQ(with("8006 42 C800 01 6810 0000 0000 2C01 57", Property::UnitName), "OrvoFexS");
  EXPECT_EQ(with("8003 C800 01 6810 0000 0000 2C01 57", Property::EMTY), 259);
  EXPECT_EQ(with("00 C800 01 6810 0000 0000 2C01 57", Property::EMTY), "none");
  EXPECT_EQ(with("8006 3A 8200 01 6810 0000 0000 2C01 57", Property::Temperature), 0.3);
  EXPECT_EQ(with("8006 3A 8C00 01 6810 0000 0000 2C01 57", Property::Temperature), 30.0);
  EXPECT_EQ(with("80808020 C800 01 6810 0000 0000 2C01 57", "p.diagnostics.available"), true);
  EXPECT_NEAR(with("00 C800 01 420E 0000 0000 2C01 65", Property::BatteryPercentage).UnboxDouble(), 50, 1e-9);
  EXPECT_EQ(with("00 C800 01 B80B 0000 0000 2C01 65", Property::BatteryPercentage), 0.0);
  EXPECT_EQ(with("00 C800 01 420E 0000 0000 2C01 64", Property::BatteryPercentage), 100.0);
  EXPECT_EQ(with("00 C800 01 420E 0100 0000 2C01 64", Property::IsCharging), true);
  EXPECT_EQ(with("00 C800", Property::BatteryVoltage), 0.0);
}

constexpr char const* InfAnswer = "G0140001D204000000C800016810000000002C01574F";
constexpr char const* InfWithMore = "G0148001D204000000C800016810000000002C0157CF";

TEST(VexaRound, FindsRepliesInPiecesOfAnySize) {
  for (qsizetype size = 1; size <= 50; ++size) {
    Round round;
    QByteArray const stream = QByteArray(InfWithMore) + "\r\n" + FromHex("4F030102F9") + InfAnswer;
    for (qsizetype i = 0; i < stream.size(); i += size) {
      EXPECT_FALSE(round.IsFinished() && round.Replies.size() != 2);
      round.Feed(stream.mid(i, size));
    }
    ASSERT_EQ(round.Replies.size(), 3u);
    EXPECT_TRUE(round.IsFinished());
    EXPECT_EQ(round.Replies[2].Properties.ValueOr(Property::BatteryVoltage, 0.0), 4.2);
    EXPECT_EQ(round.Replies[2].Properties.size(), 9u);
    round.Clear();
    EXPECT_FALSE(round.IsFinished());
  }
}

TEST(VexaRound, LosesOnlyDamagedReplies) {
  QByteArray const binary = ScriptedVexaUnit().Answer(FromHex("42030101FA"));
  ASSERT_EQ(binary.size(), 24);
  auto damaged = binary;
  damaged[12] = 'x';
  std::pair<QByteArray, std::size_t> const cases[] = {
      {QByteArray(InfAnswer).replace("D204", "D205") + InfAnswer, 1},
      {QByteArray("G003") + InfAnswer, 1},
      {QByteArray("GG") + InfAnswer + InfAnswer, 2},
      {QByteArray(InfAnswer).left(30) + InfAnswer, 1},
      {damaged + binary, 1},
      {binary.left(9) + binary + binary, 2},  // the next frame begins within the first
      {binary.left(20) + binary + binary, 2},
      {FromHex("4F00") + binary, 1},
      {FromHex("4F10") + binary + binary, 2},
      {damaged + InfAnswer + binary, 2},
  };
  for (auto const& [stream, count] : cases) {
    Round round;
    round.Feed(stream);
    EXPECT_EQ(round.Replies.size(), count) << stream.toHex().toStdString();
  }
}

FUZZ(VexaRound) {
  if (bytes.isEmpty()) return;
  // The first byte cuts the rest into pieces; the replies must be the same as in one piece.
  Round whole, cut;
  auto const piece = 1 + static_cast<std::uint8_t>(bytes[0]);
  whole.Feed(bytes.sliced(1));
  for (qsizetype i = 1; i < bytes.size(); i += piece)
    cut.Feed(bytes.sliced(i, std::min<qsizetype>(piece, bytes.size() - i)));
  if (whole.Replies.size() != cut.Replies.size()) qFatal("Replies depend on how the bytes are cut");
}

FUZZ(VexaReply) {
  if (bytes.size() < 2) return;
  auto const controlWord = static_cast<std::uint16_t>(bytes[0] << 8 | static_cast<std::uint8_t>(bytes[1]));
  VexaResponse::Decode({SRecord::Response, controlWord, bytes.sliced(2).toByteArray()});
}

}  // namespace

}  // namespace Kavrel::Orvo::Vexa
