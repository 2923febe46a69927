#include <gtest/gtest.h>

#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/services/detectors/PsdDetectorModel.h"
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
  auto const listDemo = [this](std::int32_t serialNumber, UnitType type, LaserType laser) {
    List(serialNumber, type, type == UnitType::M ? DetectorTypes::OrvoHol_M : DetectorTypes::OrvoHol_S, laser);
    for (IDevice* const device : Slot(type == UnitType::M ? 0 : 1).AvailableDevices()) {
      dynamic_cast<Detector&>(*device).SetProperty(Property::IsDemoDetector, true);
    }
  };
  listDemo(1, UnitType::S, LaserType::PointDualAxis);
  listDemo(2, UnitType::S, LaserType::Line);
  listDemo(3, UnitType::M, LaserType::Line);
  Slot(0).Select(3);
  ASSERT_TRUE(Slot(1).Selected());
  EXPECT_EQ(Slot(1).Selected()->SerialNumber(), 2);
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
