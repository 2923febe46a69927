#include "devices/bus/vexa/VexaProtocol.h"

#include <gtest/gtest.h>

#include <random>

#include "ScriptedVexaUnit.h"
#include "SteppedBus.h"
#include "devices/bus/messages/PropertyNames.h"

namespace Kavrel::Orvo::Vexa {

namespace {

// A line with devices that answer what the bus asks.
class VexaProtocolTest : public testing::Test {
 protected:
  void Run(double seconds) {
    for (double const end = Bus.Time.Seconds() + seconds; Bus.Time.Seconds() < end; Bus.Advance(0.05)) {
      while (auto const message = Bus.ToLink<SerialDataMessage>()) {
        Requests << message->Data;
        for (auto const& unit : Units) {
          for (auto const& piece : Line(unit.Answer(message->Data))) {
            Bus.Send(std::make_shared<SerialDataMessage>(piece));
          }
        }
      }
    }
  }

  void Read(int number, QStringList const& properties, std::int32_t target = 1234) {
    Bus.Send(std::make_shared<Kavrel::Orvo::Read>(1, number, target, properties));
  }
  template <class T>
  std::shared_ptr<T const> Next() {
    if (auto next = Bus.Published<T>()) return next;
    throw std::runtime_error("That did not come next");
  }

  SteppedBus<VexaProtocol> Bus;
  std::vector<ScriptedVexaUnit> Units{{}};
  std::function<QByteArrayList(QByteArray const&)> Line = [](QByteArray const& sent) { return QByteArrayList{sent}; };
  QByteArrayList Requests;
};

constexpr char const* InfText = "R0030101FA";
constexpr char const* Rvf = "R0030102F9";

TEST_F(VexaProtocolTest, SearchesAnIdleLineForDevicesEachSecond) {
  Run(3.5);
  EXPECT_EQ(Requests, QByteArrayList(4, InfText));
  Units = {{.Serial = 5, .IsLast = false}, {}};
  Run(1);
  auto const found = Next<PeripheralDiscoveredEvt>();
  EXPECT_EQ(found->Resource.SerialNumber, 5);
  EXPECT_EQ(found->Resource.UnitTypeName(), "Pulvo");
  EXPECT_FALSE(Bus.Published());
}

TEST_F(VexaProtocolTest, AnswersReadsFromOneOrTwoRounds) {
  Read(1, {Property::Psd0X, Property::BatteryVoltage});
  Read(2, {Property::IncXY, Property::IncZX});
  Run(0.6);
  EXPECT_EQ(Requests, QByteArrayList({InfText, Rvf}));
  auto const both = Next<ReadR>();
  EXPECT_EQ(both->SequenceNumber, 1);
  EXPECT_EQ(both->Values, (PropertyCollection{{Property::Psd0X, 1.5}, {Property::BatteryVoltage, 4.1}}));
  EXPECT_EQ(Next<ReadR>()->Values, (PropertyCollection{{Property::IncXY, 0.25}, {Property::IncZX, 0.5}}));

  // The battery's values are cached for a while.
  Read(3, {Property::BatteryVoltage, Property::BatteryPercentage});
  Read(4, {Property::BatteryVoltage, Property::Psd0Y});
  Run(0.3);
  EXPECT_EQ(Next<ReadR>()->Values,
            (PropertyCollection{{Property::BatteryVoltage, 4.1}, {Property::BatteryPercentage, 87.0}}));
  EXPECT_EQ(Next<ReadR>()->Values, (PropertyCollection{{Property::BatteryVoltage, 4.1}, {Property::Psd0Y, 1.5}}));
  EXPECT_EQ(Requests.mid(2), QByteArrayList({Rvf}));
  Run(10);
  Requests.clear();
  Read(5, {Property::BatteryVoltage});
  Run(0.5);
  EXPECT_EQ(Requests, QByteArrayList({InfText}));
}

TEST_F(VexaProtocolTest, RefusesUnsupportedRequests) {
  Read(1, {"mode"});
  Bus.Send(std::make_shared<Write>(1, 2, 1234, PropertyCollection{{"mode", 1}}));
  Run(0.1);
  for (int const number : {1, 2}) {
    auto const error = Next<Error>();
    EXPECT_EQ(error->SequenceNumber, number);
    EXPECT_EQ(error->Code, ErrorCode::PropertiesUnknown);
  }
}

TEST_F(VexaProtocolTest, WaitsForALateDevice) {
  Units.clear();
  Read(1, {Property::Psd0X});
  Run(2.5);
  Units = {{}};
  Run(1);
  EXPECT_EQ(Next<ReadR>()->Values, (PropertyCollection{{Property::Psd0X, 1.5}}));
  Run(5);
  EXPECT_FALSE(Bus.Published());
}

TEST_F(VexaProtocolTest, DropsASilentDeviceAndFailsItsReads) {
  Bus.Bus.AddBusResource(5);
  Units = {{.Serial = 5}};
  Read(1, {Property::Psd0X});
  Read(2, {Property::Psd0X}, 5);
  Run(7);
  EXPECT_EQ(Next<ReadR>()->SequenceNumber, 2);
  EXPECT_EQ(Next<Error>()->SequenceNumber, 1);
  EXPECT_EQ(Next<DisconnectedEvt>()->Resource, 1234);

  // The last device: the link must be dropped.
  Units.clear();
  Read(3, {Property::BatteryVoltage}, 5);
  Run(4);
  auto const error = Next<Error>();
  EXPECT_EQ(error->SequenceNumber, 3);
  EXPECT_EQ(error->Code, ErrorCode::ResourceUnavailable);
  EXPECT_EQ(Next<ProtocolFailureEvt>()->Id, Bus.LinkId);
}

TEST_F(VexaProtocolTest, KeepsADeviceThatSendsOnlyValues) {
  // Replies with information never arrive.
  Line = [](QByteArray const& sent) { return sent.mid(6, 2) == "01" ? QByteArrayList{} : QByteArrayList{sent}; };
  for (int number = 1; number <= 5; ++number) {
    Read(number, {Property::Psd0X});
    Run(1.5);
    EXPECT_EQ(Next<ReadR>()->SequenceNumber, number);
  }
  EXPECT_FALSE(Bus.Published());
}

TEST_F(VexaProtocolTest, KeepsADeviceWhileTheRadioIsBusy) {
  Units.clear();
  Run(0.5);
  Bus.Send(std::make_shared<Error>(0, 0, ErrorCode::Busy, ""));
  Read(1, {Property::BatteryVoltage});
  Run(5);
  EXPECT_EQ(Next<Error>()->Code, ErrorCode::ResourceUnavailable);
  EXPECT_FALSE(Bus.Published());
  EXPECT_TRUE(Bus.Bus.HaveResource(1234));
}

TEST_F(VexaProtocolTest, RecoversFromDamagedData) {
  std::mt19937 random(1);
  // One piece in ten is lost, doubled or damaged.
  Line = [&](QByteArray const& sent) {
    QByteArrayList pieces;
    for (qsizetype i = 0; i < sent.size(); i += 16) {
      int const harm = static_cast<int>(random() % 30);
      if (harm == 0) continue;
      pieces << sent.mid(i, 16);
      if (harm == 1) pieces << pieces.last();
      if (harm == 2) pieces.last()[static_cast<qsizetype>(random()) % pieces.last().size()] ^= 0x12;
    }
    return pieces;
  };
  int read = 0, failed = 0;
  for (int number = 1; number <= 300; ++number) {
    Read(number, {Property::Psd0X});
    Run(6);
    while (auto const message = Bus.Published()) {
      if (auto const* reply = message->As<ReadR>()) {
        EXPECT_EQ(reply->Values, (PropertyCollection{{Property::Psd0X, 1.5}}));
        ++read;
      }
      failed += message->As<Error>() != nullptr;
    }
    ASSERT_EQ(read + failed, number);
  }
  EXPECT_GT(read, 270);
}

}  // namespace

}  // namespace Kavrel::Orvo::Vexa
