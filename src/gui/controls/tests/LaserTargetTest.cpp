#include <gtest/gtest.h>

#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/services/detectors/PsdDetectorModel.h"
#include "gui/controls/devices/DeviceListWidgetVM.h"
#include "gui/controls/targets/DetectorPairVM.h"
#include "gui/controls/targets/DetectorPropertyObserverVM.h"
#include "gui/controls/tests/LiveDevices.h"

namespace Kavrel::Orvo {
namespace {

class LaserTargetTest : public testing::Test, public LiveDevices, public ITargetOffsetProvider {
 protected:
  LaserTargetTest() {
    Configure();
    Pair.Setup();
  }
  void Configure() {
    Manager.Configure(DevicePriority::None, {{"M", {DetectorTypes::OrvoHol_M}}, {"S", {DetectorTypes::OrvoHol_S}}});
  }
  double GetOffset(std::int32_t, QString const& property) const override { return Offsets.value(property); }
  // Makes the detector's display values exactly these, whatever the signs of its axes and its filters.
  static void Show(Detector& detector, double x, double y) {
    auto& model = dynamic_cast<PsdDetectorModel&>(detector);
    Measure(detector, 1, 1);
    double const signX = model.DataUnfiltered.Psd0X(), signY = model.DataUnfiltered.Psd0Y();
    model.ResetFiltersAndThreshold();
    Measure(detector, x * signX, y * signY);
  }

  QHash<QString, double> Offsets;
  DetectorPairVM Pair{Manager, Popups, this};
  LaserTargetBaseVM& S = *Pair.LaserTargetS();
  LaserTargetBaseVM& M = *Pair.LaserTargetM();
};

TEST_F(LaserTargetTest, SpotsAreMirroredByUnitTypeButValuesAreNot) {
  Show(Select(UnitType::S, LaserType::PointDualAxis, 70001, 1), 2, 1);
  Show(Select(UnitType::M, LaserType::PointDualAxis, 70002, 0), 2, 1);
  EXPECT_EQ(S.Letter() + S.SerialNumber() + M.Letter(), "S70001M");
  EXPECT_EQ(S.LaserPointMargin(), QPointF(231, 327));
  EXPECT_EQ(M.LaserPointMargin(), QPointF(359, 263));
  for (auto const* const target : {&S, &M}) {
    EXPECT_EQ(QPointF(target->PSDHorizontalValue(), target->PSDVerticalValue()), QPointF(2, 1));
  }

  // A new zero shows at once, and the centre lines then cross at the spot.
  Offsets = {{Property::Psd0X, 2}, {Property::Psd0Y, 1}};
  OffsetChanged();
  EXPECT_EQ(QPointF(S.PSDHorizontalValue(), S.PSDVerticalValue()), QPointF(0, 0));
  EXPECT_EQ(QPointF(S.CenterLineX(), S.CenterLineY()), QPointF(-64, -32));
  EXPECT_EQ(QPointF(M.CenterLineX(), M.CenterLineY()), QPointF(64, 32));
}

// As during a sweep.
TEST_F(LaserTargetTest, AnAxisThatIsNotReadHasNoValue) {
  Detector& detector = Select(UnitType::M);
  dynamic_cast<PsdDetectorModel&>(detector).SetLaserType(LaserType::PointSingleAxis);
  Show(detector, 3, 1);
  EXPECT_TRUE(std::isnan(M.PSDHorizontalValue()));
  EXPECT_EQ(M.LaserPointMargin(), QPointF(295, 263));
}

TEST_F(LaserTargetTest, BordersWarnAsTheLaserComesNear) {
  Detector& point = Select(UnitType::M);
  for (auto const& [x, right] : {std::pair{0.0, 0.0}, {9.5, 0.5}, {9.9, 0.9}}) {
    Show(point, x, 0);
    EXPECT_NEAR(M.RightBorderWarningOpacity(), right, 1e-9) << x;
    EXPECT_EQ(M.LeftBorderWarningOpacity() + M.TopBorderWarningOpacity(), 0) << x;
  }
  Detector& line = Select(UnitType::S, LaserType::Line, 70002, 1);
  Measure(line, NoValue, NoValue);
  EXPECT_TRUE(S.ShowSideBorderWarnings());
  EXPECT_EQ(S.TopBorderWarningOpacity(), 1);
  EXPECT_EQ(S.Notice(), "LiveDevice_Notice_NoLaser");
  line.UpdateProperties({{Property::Psd0Y, 0.0}, {Property::BatteryPercentage, 30.0}});
  EXPECT_FALSE(S.ShowSideBorderWarnings());
  EXPECT_EQ(S.TopBorderWarningOpacity(), 0);
  EXPECT_TRUE(S.BatteryWarningVisible());
}

TEST_F(LaserTargetTest, FollowsNewSlotsAndShowsNoOldValuesForAnEmptyOne) {
  Select(UnitType::M);
  Configure();
  Show(dynamic_cast<Detector&>(*Slot(0).Selected()), 3, 4);
  EXPECT_EQ(M.PSDVerticalValue(), 4);
  Slot(0).ClearSelected();
  EXPECT_TRUE(std::isnan(M.PSDVerticalValue()));
  EXPECT_EQ(M.SerialNumber(), "");
}

TEST_F(LaserTargetTest, ADemoDetectorBringsItsPartner) {
  enum TestUnit : std::int32_t { Pause, PointS, LineS, RealS, LineM, RealM };
  auto const list = [this](TestUnit unit, LaserType laser) {
    bool const isM = unit >= LineM;
    List(unit, isM ? UnitType::M : UnitType::S, isM ? DetectorTypes::OrvoHol_M : DetectorTypes::OrvoHol_S, laser);
    bool const isDemo = unit != RealS && unit != RealM;
    dynamic_cast<Detector&>(*Slot(isM ? 0 : 1).AvailableDevices().back()).SetProperty(Property::IsDemoDetector, isDemo);
  };
  for (auto const unit : {LineS, RealS, LineM, RealM}) list(unit, LaserType::Line);
  list(PointS, LaserType::PointDualAxis);
  DeviceListWidgetCollectionVM lists(Manager, Texts);
  lists.OnEnter();
  // A tap on the detector that has come along chooses it, too, unless it comes after a pause.
  struct {
    std::vector<TestUnit> Taps;
    std::vector<std::int32_t> Selected;
  } const cases[] = {
      {{LineM}, {LineM, LineS}},        {{LineM, LineS}, {LineM, LineS}},
      {{LineS, LineM}, {LineM, LineS}}, {{LineS, LineM, LineM}, {LineM, LineS}},
      {{LineS, Pause, LineM}, {LineS}}, {{LineS, LineS}, {LineM}},
      {{LineS, LineM, LineS}, {LineM}}, {{PointS, LineM}, {LineM, LineS}},
      {{RealS, RealM}, {RealM, RealS}}, {{RealS, LineM}, {LineM, LineS}},
      {{RealS, LineM, RealM}, {RealM}},  // no result mixes real and simulated values
  };
  for (auto const& [taps, selected] : cases) {
    for (auto const& slot : Manager.Slots()) slot->ClearSelected();
    for (TestUnit const unit : taps) {
      Time.Advance(unit == Pause ? 2 : 0.2);
      Frames.Step();
      for (auto const& row : lists.DeviceLists.At(unit >= LineM ? 0 : 1)->Devices) {
        if (row->Device.SerialNumber() == unit) row->SelectDeviceCommand()->Execute();
      }
    }
    std::vector<std::int32_t> found;
    for (IDevice const* const device : Manager.ConnectedDevices()) found.push_back(device->SerialNumber());
    EXPECT_EQ(found, selected) << testing::PrintToString(taps);
  }
}

TEST_F(LaserTargetTest, ObserverShowsOneValueLessItsOffset) {
  DetectorPropertyObserverVM observer(&Slot(1), Property::Psd0X, this, Texts);
  observer.SetLabelChannel("Horizontal");
  EXPECT_EQ(observer.LabelLong(), "Horizontal");
  Offsets[Property::Psd0X] = 0.5;
  Show(Select(UnitType::S, LaserType::PointDualAxis, 12345, 1), 2, 1);
  EXPECT_EQ(observer.Value(), 1.5);
  EXPECT_EQ(observer.LabelLong(), "12345 (S) - Horizontal");
  EXPECT_EQ(observer.LabelShort(), "H");
}

}  // namespace
}  // namespace Kavrel::Orvo
