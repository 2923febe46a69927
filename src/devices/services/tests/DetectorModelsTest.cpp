#include <gmock/gmock.h>

#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/detectors/PsdDetectorModel.h"
#include "devices/services/devices/DeviceSnapshot.h"
#include "devices/services/functions/Battery.h"
#include "devices/services/functions/Inclinometer.h"
#include "devices/services/functions/Laser.h"
#include "devices/services/functions/Operation.h"
#include "devices/services/functions/Psd.h"
#include "devices/services/tests/SentMessages.h"
#include "testing/Printers.h"

namespace Kavrel::Orvo {
namespace {

using testing::ElementsAre;

class DetectorModelsTest : public testing::Test {
 protected:
  // A device of the system's largest model, as the bus first reports it.
  std::unique_ptr<PsdDetectorModel> MakeUnit(UnitType type, LaserType laser = LaserType::PointDualAxis) {
    auto unit = std::make_unique<PsdDetectorModel>(11111, type, laser, m_Proxy);
    unit->UpdateProperties({{Property::ConnectionState, 3}, {Property::UnitName, "Unit"}, {Property::EMTY, 69}});
    unit->ConfigureFunctions();
    return unit;
  }
  static void Measure(Detector& unit, double x, double y, double angle = 10) {
    unit.UpdateProperties({{Property::Psd0X, x}, {Property::Psd0Y, y}, {Property::IncXY, angle}});
  }
  // Records the events of a device as letters.
  void Watch(Detector& unit) {
    m_Subscriptions.push_back(unit.DataUpdated.Subscribe([this](auto&, auto&) { m_Events += 'D'; }));
    m_Subscriptions.push_back(unit.ControlUpdated.Subscribe([this](auto&) { m_Events += 'C'; }));
    m_Subscriptions.push_back(unit.StateChanged.Subscribe([this](auto&) { m_Events += 'S'; }));
    m_Subscriptions.push_back(unit.Configured.Subscribe([this](auto&) { m_Events += 'F'; }));
    m_Subscriptions.push_back(unit.Initialized.Subscribe([this](auto&) { m_Events += 'I'; }));
    m_Subscriptions.push_back(unit.PropertiesUpdated.Subscribe([this] { m_Events += 'P'; }));
    m_Subscriptions.push_back(unit.SubscribePropertyChanged([this](auto&, auto name) { m_Names << QString(name); }));
  }
  std::string TakeEvents() { return std::exchange(m_Events, {}); }

  ManualClock m_Time;
  FrameLoop m_Frames{m_Time};
  SentMessages m_Proxy{m_Frames};
  std::string m_Events;
  QStringList m_Names;
  std::vector<Subscription> m_Subscriptions;
};

TEST_F(DetectorModelsTest, StoreValuesInRecordsAndFunctions) {
  auto const s = MakeUnit(UnitType::S);
  Measure(*s, 1, -2, 10);
  EXPECT_EQ(s->DataRaw.Psd0X(), 1);
  EXPECT_EQ(s->DataUnfiltered.Psd0X(), -1);
  EXPECT_EQ(s->DataRaw.InclinometerXY(), 10);
  EXPECT_EQ(s->DataUnfiltered.InclinometerXY(), -10);
  EXPECT_EQ(s->Function<Psd>()->Y.Value(), (FilteredPsdValues{-2, 2, 2, 2}));
  EXPECT_EQ(s->Function<Inclinometer>()->IncXY.Value(), -10);
  EXPECT_TRUE(s->HasFunction<Laser>());

  auto const m = MakeUnit(UnitType::M);
  Measure(*m, 1, -2, 350);
  EXPECT_EQ(m->DataUnfiltered.InclinometerXY(), -10);
  EXPECT_FALSE(MakeUnit(UnitType::D)->HasFunction<Laser>());
  EXPECT_THROW(MakeUnit(UnitType::Pulvo), std::invalid_argument);
  EXPECT_THROW(MakeUnit(UnitType::S, LaserType::Unknown), std::invalid_argument);
}

TEST_F(DetectorModelsTest, RaiseEventsInOrder) {
  auto const unit = MakeUnit(UnitType::M);
  Watch(*unit);
  unit->UpdateProperties({{Property::BatteryPercentage, 57.9}, {Property::IsCharging, true}});
  EXPECT_EQ(TakeEvents(), "DCP");
  unit->UpdateProperties({{Property::BatteryPercentage, 57.9}, {Property::IsCharging, true}});
  EXPECT_EQ(TakeEvents(), "DP");
  EXPECT_THAT(m_Names, ElementsAre("BatteryPercentage", "IsCharging"));
  EXPECT_EQ(unit->Function<Battery>()->BatteryPercentage(), 57);

  Measure(*unit, 1, 2);
  unit->SetLaserType(LaserType::PointSingleAxis);
  TakeEvents();
  unit->UpdateProperties({{Property::ConnectionState, 4}});
  EXPECT_EQ(TakeEvents(), "SPDCP");
  EXPECT_FALSE(unit->IsOnline());
  EXPECT_TRUE(std::isnan(unit->DataView.Psd0Y()) && std::isnan(unit->Function<Psd>()->Y.Value().View));
  EXPECT_TRUE(std::isnan(unit->Function<Battery>()->BatteryPercentage()));
  unit->UpdateProperties({{Property::ConnectionState, 3}});
  EXPECT_EQ(TakeEvents(), "SFIDP");
  EXPECT_EQ(unit->LaserType(), LaserType::PointDualAxis);
}

TEST_F(DetectorModelsTest, AMissingValueDoesNotAffectOthers) {
  auto const unit = MakeUnit(UnitType::S);
  unit->UpdateProperties(
      {{Property::BatteryPercentage, "error"}, {Property::IsCharging, "error"}, {Property::DiagnosticData, "error"}});
  EXPECT_EQ(unit->DiagnosticData(), "");
  Measure(*unit, 1, 2);
  EXPECT_EQ(unit->Function<Psd>()->Y.Value().View, -2);
  EXPECT_TRUE(std::isnan(unit->BatteryPercentage()) && std::isnan(unit->Function<Battery>()->BatteryPercentage()));

  // The values by which devices report that no laser hits them, or that they lie flat.
  Measure(*unit, 1e6, 2, 1e6);
  EXPECT_TRUE(std::isnan(unit->DataUnfiltered.Psd0X()) && std::isnan(unit->DataUnfiltered.InclinometerXY()));
  EXPECT_EQ(unit->DataUnfiltered.Psd0Y(), -2);
}

TEST_F(DetectorModelsTest, ZeroAndHalveInTheApplication) {
  auto const unit = MakeUnit(UnitType::M);
  auto& operation = *unit->Function<Operation>();
  auto const reading = [&] {
    Measure(*unit, 0, -1.2);
    return unit->Function<Psd>()->Y.Value().View;
  };
  EXPECT_NEAR(reading(), 1.2, 1e-12);
  operation.HalveOffsets();
  EXPECT_NEAR(reading(), 0.6, 1e-12);
  operation.HalveOffsets();
  EXPECT_NEAR(reading(), 0.3, 1e-12);
  // Pressing it again before new values come changes nothing.
  operation.ZeroOffsets();
  operation.ZeroOffsets();
  EXPECT_NEAR(reading(), 0, 1e-12);
  // A command for another function, such as the test bench can send.
  operation.ZeroOffsets();
  unit->Write(Inclinometer::Id, {Inclinometer::Property::IncXY, {{Action::Step, ActionValue::Off}}}, [](bool) {});
  EXPECT_NEAR(reading(), 0, 1e-12);
  bool isDone = false;
  operation.Zero.Deactivate().OnSuccess([&] { isDone = true; });
  EXPECT_NEAR(reading(), 1.2, 1e-12);
  EXPECT_FALSE(isDone);
  m_Frames.Step();
  EXPECT_TRUE(isDone);
}

TEST_F(DetectorModelsTest, SwitchTheLaserThroughAProperty) {
  auto const unit = MakeUnit(UnitType::S);
  unit->Function<Laser>()->Off();
  ASSERT_EQ(m_Proxy.Sent.size(), 1u);
  auto const* const write = m_Proxy.Sent[0]->As<Write>();
  EXPECT_EQ(write->Target, 11111);
  EXPECT_EQ(write->Values, (PropertyCollection{{"p.laser.enable", 0}}));
  EXPECT_TRUE(unit->LaserEnabled());
  unit->UpdateProperties(write->Values);  // as the device reports it
  EXPECT_FALSE(unit->LaserEnabled());
}

// Another program may have left the device in a mode that measures one axis only, and its laser off.
TEST_F(DetectorModelsTest, AreSetUpForAProgram) {
  struct {
    UnitType Type;
    LaserType Laser;
    PropertyCollection Written;
  } const cases[] = {
      {UnitType::M, LaserType::PointDualAxis, {{"mode", 2}, {"p.laser.enable", 1}}},
      {UnitType::S, LaserType::PointSingleAxis, {{"mode", 0}, {"p.laser.enable", 1}}},
      {UnitType::D, LaserType::PointDualAxis, {{"mode", 2}}},
  };
  for (auto const& [type, laser, written] : cases) {
    PsdDetectorModel unit(7, type, laser, m_Proxy);
    unit.ConfigureFunctions();
    unit.SetUp(true);
    EXPECT_EQ(m_Proxy.Sent.back()->As<Write>()->Values, written);
  }
}

TEST_F(DetectorModelsTest, ACommandToTheInclinometerDoesNotChangeTheZero) {
  auto const unit = MakeUnit(UnitType::M);
  unit->UpdateZero(3, 4);
  auto& axis = unit->Function<Inclinometer>()->IncXY;
  axis.SetIndexOffset(3);
  axis.ResetIndexOffset();
  EXPECT_EQ(unit->Function<Psd>()->X.ZeroOffset(), 3);
  EXPECT_EQ(unit->Function<Psd>()->Y.ZeroOffset(), 4);
}

TEST_F(DetectorModelsTest, WarnNearTheBorder) {
  auto const unit = MakeUnit(UnitType::M);
  Measure(*unit, 9.9, 9.9);
  EXPECT_FALSE(unit->BorderWarningPresent());  // the device has reported no threshold
  unit->UpdateProperties({{Property::WarningThreshold, 0.1}, {"psd0.size.width", 30.0}});
  EXPECT_TRUE(unit->BorderWarningPresent());
  unit->ResetFiltersAndThreshold();
  Measure(*unit, 9.9, 1);
  EXPECT_FALSE(unit->BorderWarningPresent());
}

TEST_F(DetectorModelsTest, AreDescribedForMeasurements) {
  auto const unit = MakeUnit(UnitType::M);
  DeviceSnapshot const snapshot(*unit);
  unit->UpdateProperties({{Property::UnitName, "OrvoHolM"}});
  auto const info = snapshot.CreateDeviceInfo("M");
  EXPECT_EQ(info, (DetectorInfo{.SerialNumber = 11111, .EMTY = 69, .SlotName = "M"}));
  EXPECT_EQ(info.UnitName(), "OrvoHolM");
  EXPECT_TRUE(info.IsPoint());
  EXPECT_EQ(info.DynamicProperties, QStringList({"battery.percentage", "inc.XY", "psd0.H.value", "psd0.V.value",
                                                 "offset.psd0.H.value", "offset.psd0.V.value"}));
  EXPECT_THROW(DeviceSnapshot(VibDetectorModel(1)).CreateDeviceInfo("M"), std::logic_error);
}

TEST_F(DetectorModelsTest, AVibrometerRecognisesNewReadings) {
  VibDetectorModel unit(1);
  QDateTime const time = QDateTime::currentDateTime().addSecs(60);
  // The first one is from before; then the clock is set back by an hour.
  struct {
    PropertyValue Time;
    bool IsNew;
  } const cases[] = {{time, false},    {time, false},    {time.addSecs(1), true}, {time.addSecs(-3600), true},
                     {"error", false}, {"error", false}, {time.addSecs(2), true}};
  for (auto const& row : cases) {
    unit.UpdateProperties({{"p.Vibrometer.timestamp", row.Time}, {"p.Vibrometer.velocity", 2.5}});
    EXPECT_EQ(unit.IsNewValue(), row.IsNew) << row.Time.ToString().toStdString();
  }
  EXPECT_EQ(unit.DataMeasure.TimeStamp(), time.addSecs(2));
  EXPECT_EQ(unit.DataMeasure.Velocity(), 2.5);
  unit.UpdateProperties({{Property::BatteryPercentage, 50.0}});
  EXPECT_FALSE(unit.IsNewValue());
}

}  // namespace
}  // namespace Kavrel::Orvo
