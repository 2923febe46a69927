#include "devices/bus/probe/ProbeBtle.h"

#include <gtest/gtest.h>

#include "SteppedBus.h"
#include "devices/bus/ble/LEGuids.h"
#include "devices/bus/messages/PropertyNames.h"
#include "testing/Fuzz.h"

namespace Kavrel::Orvo::Probe {

namespace {

class ProbeBtleTest : public testing::Test {
 protected:
  void Notify(QString const& uuid, char const* text) { Bus.Send(std::make_shared<LECharacteristicValue>(uuid, text)); }
  // The values of one reading but the last.
  void NotifyFive(QByteArray const& mark) {
    Notify(LEGuids::probe_TOTALG, mark + " 0.52");
    Notify(LEGuids::probe_BDU, mark + " 12");
    Notify(LEGuids::probe_ISO, mark + " x");
    Notify(LEGuids::probe_Unbalance, mark + " 1.5");
    Notify(LEGuids::probe_Misalignment, mark + " 2.5");
  }
  void Write(int number, QString const& property, PropertyValue const& value = true) {
    Bus.Send(std::make_shared<Kavrel::Orvo::Write>(257, number, Bus.Unit, PropertyCollection{{property, value}}));
  }
  QString Read(QString const& property) {
    Bus.Send(std::make_shared<Kavrel::Orvo::Read>(257, ++m_Number, Bus.Unit, QStringList{property}));
    return Answer();
  }
  // The answer's only value, or an error's text.
  QString Answer() {
    auto const message = Bus.Published();
    if (!message) return "none";
    if (auto const* error = message->As<Error>()) return error->Text;
    return message->As<Reply>()->Values.begin()->second.ToString();
  }
  // Each command is sent twice.
  QString Command() {
    auto const first = Bus.ToLink<WriteLECharacteristicValue>(), second = Bus.ToLink<WriteLECharacteristicValue>();
    return first && second && first->Data == second->Data && first->Uuid == second->Uuid ? first->Data : "none";
  }

  SteppedBus<ProbeBtle> Bus;
  int m_Number = 100;
};

TEST_F(ProbeBtleTest, SendsOneCommandAfterTheOther) {
  Write(1, Property::VibrometerTakeValue);
  Write(1, Property::VibrometerTakeValue);  // sent again
  Write(2, Property::SerialNumber, 12345);
  EXPECT_EQ(Command(), "CMD*TAKERDG");
  EXPECT_EQ(Command(), "none");
  Notify(LEGuids::probe_RESULTDATA, "cmd ok");
  EXPECT_EQ(Answer(), "OK");
  EXPECT_EQ(Command(), "CMD*SETSN=12345");
  Bus.Advance(5.1);
  EXPECT_EQ(Answer(), "Error=Time out");

  Write(3, "nonsense");
  EXPECT_EQ(Answer(), "Error=Can not find descriptor");
  Write(4, Property::SerialNumber, "abc");
  EXPECT_TRUE(Answer().startsWith("Error="));
  Write(5, Property::VibrometerCalibrate);
  EXPECT_EQ(Command(), "CMD*CALIBRATE");

  // A busy host refuses a read, then the command. Only the refused command is repeated.
  Bus.Send(std::make_shared<Error>(0, 0, ErrorCode::Busy, ""));
  Bus.Advance(0.51);
  EXPECT_EQ(Command(), "none");
  Bus.Send(std::make_shared<Error>(*CommandDescriptor("", "", "").GetMessage(), ErrorCode::Busy, ""));
  Bus.Advance(0.51);
  EXPECT_EQ(Command(), "CMD*CALIBRATE");
}

TEST_F(ProbeBtleTest, ReadsWholeNumbersInAnyForm) {
  for (auto const& [text, value] : {std::pair{"M1 12.0", 12},
                                    {"M1 1,234", 1234},
                                    {"M1 1e2", 100},
                                    {"M1 (7)", -7},
                                    {"M1 1.5", -1},
                                    {"M1 1e99", -1}}) {
    EXPECT_EQ(ProbeCharacteristicDescriptor("", "bdu", -1).Decode(text).Get("bdu")->UnboxInt(), value) << text;
  }
}

TEST_F(ProbeBtleTest, DecodesResults) {
  struct {
    char const* Text;
    char const* Result;
  } const cases[] = {
      {"Ok", "OK"},
      {"ERROR -3", "Error=BDU_CALRANGE_ERROR"},
      {"error 9", "Error=9"},
      {"ERROR", "Error=Error parse result data string"},
      {"-3", "Error=Error parse result data string"},
      {"x", "Error=Invalid size"},
  };
  for (auto const& [text, result] : cases) EXPECT_EQ(PROBE_RESULT_DATA::Result(text), result) << text;
}

TEST_F(ProbeBtleTest, AReadingHasSixValuesWithTheSameMark) {
  EXPECT_EQ(Read(Property::VibrometerVelocity), "-1");
  NotifyFive("M3");
  Notify(LEGuids::probe_TOTALG, "M3 7");  // the first one counts
  Notify(LEGuids::probe_TOTALG, "M 7");
  Notify(LEGuids::probe_TOTALG, "");
  EXPECT_EQ(Read(Property::VibrometerTimestamp), "error");
  Notify(LEGuids::probe_Looseness, "M3 3.5");
  EXPECT_NE(Read(Property::VibrometerTimestamp), "error");
  EXPECT_EQ(Read(Property::VibrometerAcceleration), "0.52");
  EXPECT_EQ(Read(Property::VibrometerBdu), "12");
  EXPECT_EQ(Read(Property::VibrometerVelocity), PropertyValue(NoValue).ToString());
  EXPECT_EQ(Read(Property::Vibrometer3x), "3.5");

  // An incomplete reading is followed by a complete one.
  NotifyFive("M4");
  Notify(LEGuids::probe_Looseness, "M5 5.5");
  NotifyFive("M5");
  EXPECT_EQ(Read(Property::Vibrometer3x), "5.5");
}

// The probe may send it before the other values, after them, or only when it is asked.
TEST_F(ProbeBtleTest, AReadingHasItsOwnSpeed) {
  auto const take = [this](int number) {
    Write(number, Property::VibrometerTakeValue);
    Command();
    Notify(LEGuids::probe_RESULTDATA, "OK");
    Answer();
  };
  auto const notifySix = [this](QByteArray const& mark) {
    NotifyFive(mark);
    Notify(LEGuids::probe_Looseness, mark + " 3.5");
  };
  take(1);
  Notify(LEGuids::probe_RPM, "1480");
  notifySix("M3");
  EXPECT_EQ(Read(Property::VibrometerRpm), "1480");

  take(2);
  notifySix("M4");
  EXPECT_EQ(Read(Property::VibrometerRpm), "none");
  Bus.Advance(0.3);
  EXPECT_FALSE(Bus.ToLink()) << "it could still answer 1480";
  Notify(LEGuids::probe_RPM, "2960");
  EXPECT_EQ(Answer(), "2960");

  take(3);
  notifySix("M5");
  EXPECT_EQ(Read(Property::VibrometerRpm), "none");
  Bus.Advance(0.41);
  EXPECT_EQ(Bus.ToLink<ReadLECharacteristicValue>()->Uuid, LEGuids::probe_RPM);
  Notify(LEGuids::probe_RPM, "740");
  EXPECT_EQ(Answer(), "740");
}

TEST_F(ProbeBtleTest, AnswersReadsEvenWhenTheProbeIsSilent) {
  EXPECT_EQ(Read(Property::BatteryPercentage), "none");
  EXPECT_EQ(Bus.ToLink<ReadLECharacteristicValue>()->Uuid, LEGuids::QKHANDLE_BATTERY_DATA);
  Bus.Advance(0.9);
  EXPECT_EQ(Read(Property::VibrometerRpm), "none");
  Bus.Advance(0.11);
  EXPECT_EQ(Answer(), "error");
  EXPECT_EQ(Bus.ToLink<ReadLECharacteristicValue>()->Uuid, LEGuids::probe_RPM);
  Bus.Advance(0.9);
  EXPECT_EQ(Answer(), "none") << "its time began when the probe was asked";
  Bus.Advance(0.11);
  EXPECT_EQ(Answer(), PropertyValue(NoValue).ToString());
  Notify(LEGuids::probe_RPM, " 1,480.5 ");
  EXPECT_EQ(Read(Property::VibrometerRpm), "1480.5");
}

FUZZ(ProbeTexts) {
  ProbeCharacteristicDescriptor::Mark(bytes);
  ProbeCharacteristicDescriptor("", "", NoValue).Decode(bytes);
  ProbeCharacteristicDescriptor("", "", -1).Decode(bytes);
  PROBE_RPM().Decode(bytes);
  PROBE_RESULT_DATA::Result(bytes);
}

}  // namespace

}  // namespace Kavrel::Orvo::Probe
