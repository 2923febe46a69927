#include <gtest/gtest.h>

#include <algorithm>

#include "persistence/document/TrainItemTypes.h"
#include "programs/shaft/scene/setup/MachineRevolver.h"
#include "programs/shaft/scene/setup/PartAnnotations.h"
#include "programs/shaft/scene/tests/Rows.h"

namespace Kavrel::Orvo::Shaft {
namespace {

using enum TrainItemType;

// The shafts end a little short of the middle of a coupling.
constexpr float HiddenInHubs = 0.12f;

// The shaft ends of the models as they are drawn, not as the slots name them.
std::pair<float, float> DrawnShaftEnds(ShaftSetupArranger const& row, int coupling) {
  ShaftMachineSlot const &left = row[2 * coupling], &right = row[2 * coupling + 2];
  return {left.Model.Box().Max.x(), right.Model.Box().Min.x()};
}

TEST(ShaftSetupArranger, ShaftsMeetAtEveryCouplingOfRowsOfTwoToSixMachines) {
  for (int machines = 2; machines <= 6; ++machines) {
    for (auto const& [coupling, gap] : {std::pair{ShortFlex, 0.f}, {SpacerShaft, 2.2f}}) {
      for (bool const isFlipped : {false, true}) {
        QList<MachineKey> keys = TrainKeys(machines, 2, coupling);
        for (int i = 0; i < keys.size(); i += 2) keys[i].IsFlipped = isFlipped;
        ShaftSetupArranger const row = RowOf(keys);
        ASSERT_EQ(row.Count(), 2 * machines - 1);
        for (int c = 0; c < machines - 1; ++c) {
          auto const [left, right] = DrawnShaftEnds(row, c);
          EXPECT_NEAR(right - left, gap, HiddenInHubs) << machines << " machines, coupling " << c;
          EXPECT_NEAR(row.GetCenterPos(2 * c + 1).x(), (left + right) / 2, 0.02);
        }
      }
    }
  }
}

TEST(ShaftSetupArranger, EveryKindFacesItsCouplingFromBothEndsWithItsFeetFromLeftToRight) {
  for (TrainItemType const type : TrainItemTypes::SelectableMachineTypesArray()) {
    for (int const feet : ShaftSetupDatabase::GetSetupItem(type)->FootCountsSupported) {
      SCOPED_TRACE(testing::Message() << "type " << int(type) << ", feet " << feet);
      ShaftSetupArranger const row = RowOf(KeysOf({type, type}, feet));
      auto const [left, right] = DrawnShaftEnds(row, 0);
      EXPECT_NEAR(left, right, HiddenInHubs);
      QList<QVector3D> const all = row[0].Feet() + row[2].Feet();
      ASSERT_EQ(all.size(), 2 * feet);
      EXPECT_TRUE(std::ranges::is_sorted(all, {}, [](QVector3D foot) { return foot.x(); }));
      EXPECT_TRUE(std::ranges::all_of(all, [](QVector3D foot) { return foot.z() < 0; }));
    }
  }
}

TEST(ShaftSetupArranger, FrontsFaceTheViewer) {
  for (bool const isMirrored : {false, true}) {
    ShaftSetupArranger const row = RowOf(TrainKeys(3), isMirrored);
    for (int slot : {0, 2, 4}) EXPECT_GT(row[slot].Model.Point("F1").z() * (isMirrored ? 1 : -1), 0) << slot;
  }
}

QStringList FieldKeys(QList<MachineKey> const& keys, QList<EnabledAnnotations> const& enabled, bool inReport = false) {
  QStringList found;
  Dimensions::AnnotationManager const manager{.InReport = inReport};
  for (auto const& input : manager.UpdateLineLists(DeclareAnnotations(RowOf(keys), enabled)).Inputs) found << input.Key;
  found.sort();
  return found;
}

TEST(PartAnnotations, DeclareTheFieldsOfThePreparePage) {
  QList<MachineKey> withEmptyShaft = KeysOf({Pump, EmptyShaft, ElectricMotor});
  withEmptyShaft[2].FootCount = 0;
  QList<MachineKey> withBearing = KeysOf({Pump, SupportBearing, ElectricMotor});
  withBearing[2].FootCount = 1;
  QList<MachineKey> cardan = KeysOf({DetachedCardanFixture, ElectricMotor}, 2, DetachedCardan);
  cardan[0].FootCount = 0;
  struct Case {
    QList<MachineKey> Keys;
    int FirstMachine;
    bool ShowS;
    char const* Expected;
  };
  for (auto const& [keys, first, showS, expected] : std::initializer_list<Case>{
           {TrainKeys(2), 0, false, "0-RPM 0-S-C 0-S-M B-F1-F2 B-M-F1"},
           {TrainKeys(2, 3), 0, true, "0-RPM 0-S-C 0-S-M A-F1-F2 A-F2-F3 A-S-F3 B-F1-F2 B-F2-F3 B-M-F1"},
           {TrainKeys(2, 2, SpacerShaft), 0, false, "0-A-B 0-RPM 0-S-A 0-S-M B-F1-F2 B-M-F1"},
           {cardan, 0, true, "0-RPM 0-S-M B-F1-F2 B-M-F1"},
           {withEmptyShaft, 0, false, "0-RPM 0-S-C 0-S-M 1-RPM 1-S-C 1-S-M B-M-S C-F1-F2 C-M-F1"},
           {withBearing, 0, false, "0-RPM 0-S-C 0-S-M 1-RPM 1-S-C 1-S-M B-M-F1 B-S-F1 C-F1-F2 C-M-F1"},
           {TrainKeys(5), 1, true,
            "1-RPM 1-S-C 1-S-M 2-RPM 2-S-C 2-S-M B-F1-F2 B-S-F2 C-F1-F2 C-M-F1 C-S-F2 D-F1-F2 D-M-F1"}}) {
    EXPECT_EQ(FieldKeys(keys, PrepareAnnotations(keys.size(), first, showS)).join(' ').toStdString(), expected);
  }
}

TEST(PartAnnotations, AReportPictureHasBothSidesOfItsMachineAndNoSpeed) {
  EXPECT_EQ(FieldKeys(TrainKeys(4), ReportAnnotations(7, 1, false), true).join(' ').toStdString(),
            "1-S-C 1-S-M B-F1-F2 B-M-F1 B-S-F2");
}

TEST(PartAnnotations, LinesSpanWhatTheirKeysNameOnTheViewersSide) {
  for (bool const isMirrored : {false, true}) {
    ShaftSetupArranger const row = RowOf(TrainKeys(2), isMirrored);
    auto const lists = Dimensions::AnnotationManager{.DoMirror = isMirrored}.UpdateLineLists(
        DeclareAnnotations(row, PrepareAnnotations(3, 0, true)));
    auto const x = [&](int slot, char const* name) { return row[slot].Points[name].x(); };
    for (auto const& [key, from, to] : {std::tuple{"A-S-F2", x(1, "S"), x(0, "F2")},
                                        {"0-S-C", x(1, "S"), x(1, "C")},
                                        {"B-M-F1", x(1, "M"), x(2, "F1")},
                                        {"B-F1-F2", x(2, "F1"), x(2, "F2")}}) {
      QVector3D const anchor = lists.FindInput(key)->Connector.StartPoint;
      EXPECT_NEAR(anchor.x(), (from + to) / 2, 1e-4) << key;
      EXPECT_GT(anchor.z() * (isMirrored ? 1 : -1), 1) << key;
    }
  }
}

QStringList WheelFromBottomToTop(MachineRevolver const& wheel, ShaftSetupArranger const& row) {
  QList<SceneObject> models = wheel.Models(row);
  std::ranges::sort(models, {}, [](SceneObject const& model) { return model.Place.Position.y(); });
  QStringList names;
  for (SceneObject const& model : models) names << model.Model;
  return names;
}

TEST(MachineRevolver, TurnsOneStepAcrossTheEndOfItsListAndStops) {
  MachineRevolver wheel(RowOf(KeysOf({Pump, BB5})), 2);
  ShaftSetupArranger const row = RowOf(KeysOf({Pump, ElectricMotor}));
  ASSERT_TRUE(wheel.Tick(row));
  EXPECT_EQ(WheelFromBottomToTop(wheel, row), QStringList({"BB4", "BB5", "ElectricMotor"}));
  int frames = 0;
  while (wheel.Tick(row)) ++frames;
  EXPECT_EQ(frames, 10);
  EXPECT_EQ(WheelFromBottomToTop(wheel, row), QStringList({"BB5", "ElectricMotor", "DieselMotor"}));
  EXPECT_EQ(wheel.Models(row)[1].Place, row[2].Model.Place);
}

TEST(MachineRevolver, OffersMiddleMachinesTheirOwnTypesAndSurvivesATypeThatItLacks) {
  ShaftSetupArranger const train = RowOf(TrainKeys(3));
  EXPECT_EQ(WheelFromBottomToTop(MachineRevolver(train, 2), train),
            QStringList({"GenericCylinder", "GearChange", "GenericMachine"}));
  ShaftSetupArranger const cardan = RowOf(KeysOf({DetachedCardanFixture, ElectricMotor}, 2, DetachedCardan));
  EXPECT_EQ(WheelFromBottomToTop(MachineRevolver(cardan, 0), cardan), QStringList{"DetachedCardanFixture"});
}

}  // namespace
}  // namespace Kavrel::Orvo::Shaft
