#include "programs/shaft/model/tests/MeasuringFixture.h"
#include "programs/shaft/scene/HorizontalReportScenes.h"
#include "programs/shaft/scene/ShaftSceneFSM.h"
#include "scene/Scene.h"

namespace Kavrel::Orvo::Shaft {
namespace {

class HorizontalSceneTest : public MeasuringFixture {
 protected:
  using State = ShaftFSMState;
  using Path = std::vector<State>;

  // Leaves the active states and enters these, the outermost first.
  SceneContent const& Go(Path const& path) {
    if (!m_Path.empty()) Controller->ExitState(m_Path.front());
    m_Path = path;
    for (State const state : path) Controller->EnterState(state);
    Rig.Rest();
    return Shown();
  }
  SceneContent const& Shown() const { return Controller->Main()->Content(); }
  void ShowResult() {
    Model.SetGlobalResult(std::make_shared<ShaftCalcContext>(Data, CalculationObjectType::AsLeft, false));
  }
  // How far the shaft is drawn up, or towards 3 o'clock, above a foot.
  static float Level(SceneContent const& content, Direction plane, QString const& pivot) {
    QVector3D const point = content.Find("Machine2")->Point(pivot);
    return plane == Direction::V ? point.y() : point.z();
  }

  std::unique_ptr<ShaftSceneFSM> const Controller = CreateShaftScene(Data, Model, Frames);
  Path m_Path;
};

TEST_F(HorizontalSceneTest, EveryStateLooksTheSameAfterAnyOtherState) {
  Rig.Connect();
  Rig.Measure(Handler, MeasurementMethod::Swaylo);
  Rig.GoTo(0);
  ShowResult();
  Data.SetCurrentVeruMenuItem(2);
  Controller->SetFocusedFieldKey("b-m-f1");
  std::vector<Path> const paths{{State::Prepare, State::PrepareIdle},
                                {State::Prepare, State::VeruMenu},
                                {State::Prepare, State::DistanceInput, State::DistanceInputField},
                                {State::Prepare, State::ThermalCompMachine, State::ThermalCompMachineV},
                                {State::Prepare, State::ThermalCompMachine, State::ThermalCompMachineH},
                                {State::MachineChoice},
                                {State::LockFeet},
                                {State::Measure},
                                {State::Result, State::ResultV},
                                {State::Result, State::ResultH},
                                {State::Adjust, State::AdjustV}};
  std::vector<SceneContent> first;
  for (Path const& path : paths) {
    EXPECT_EQ(std::ranges::count(first, Go(path)), 0) << "two states look alike";
    first.push_back(Shown());
  }
  for (Path const& before : paths) {
    for (std::size_t i = 0; i < paths.size(); ++i) {
      Go(before);
      EXPECT_TRUE(Go(paths[i]) == first[i]) << int(before.back()) << " to " << int(paths[i].back());
    }
  }
}

TEST_F(HorizontalSceneTest, TheMeasuredMachineIsDrawnWhereItStands) {
  Rig.Connect();
  Rig.Measure(Handler, MeasurementMethod::NineTwelveThree);
  ShowResult();
  for (bool const isMirrored : {false, true}) {
    Data.SetSetupIsMirrored(isMirrored);
    Go({State::Result, State::ResultVH});
    for (Direction const plane : Directions) {
      Scene const& scene = plane == Direction::V ? *Controller->Vertical() : *Controller->Horizontal();
      auto const& values = plane == Direction::V ? Rig.Machine.V : Rig.Machine.H;
      auto const drawn = [](double mm) { return std::copysign(std::log1p(std::abs(mm)) / std::log(7), mm); };
      for (SceneContent const& content : {scene.Content(), ReportResultImage(Data, plane)}) {
        EXPECT_NEAR(Level(content, plane, "F1_Pivot"), drawn(Rig.Machine.F1(values)), 0.01);
        EXPECT_NEAR(Level(content, plane, "F2_Pivot"), drawn(Rig.Machine.F2(values)), 0.01);
        EXPECT_EQ(content.Camera.Yaw, isMirrored ? 180 : 0);
      }
    }
  }
}

TEST_F(HorizontalSceneTest, TheDetectorsFollowTheShaftsAndRestWithThem) {
  Rig.Connect();
  Handler.SetMethod(MeasurementMethod::MultiPoint);
  Go({State::Measure});
  Rig.TakePoint(Handler, 90);
  Rig.Rest();
  for (char const* const name : {"DetectorS", "DetectorM"})
    EXPECT_NEAR(Shown().Find(name)->Point("Top").z(), -1.72, 0.01) << name << " is at 9 o'clock";
  ASSERT_EQ(Shown().Plates.size(), 1);
  EXPECT_NEAR(Shown().Plates[0].Position.z(), -1, 0.01);

  SceneContent const before = Shown();
  Rig.GoTo(90.2);
  EXPECT_TRUE(Shown() == before);
  EXPECT_NEAR(Go({State::Prepare, State::PrepareIdle}).Find("DetectorM0")->Point("Top").y(), 1.72, 0.01);
}

TEST_F(HorizontalSceneTest, ThermalValuesTurnEachMachineAboutItsShaftEnd) {
  using Side = ShaftDataModel::Side;
  Data.SetCurrentVeruMenuItem(1);
  float const unsetHaze =
      Go({State::Prepare, State::ThermalCompCoupling, State::ThermalCompCouplingV}).Find("Machine2")->Haze;
  for (Side const side : {Side::S, Side::M})
    Data.SetThermalCompensationCoupling(0, side, Direction::V, ShaftDataModel::Kind::Angle, 0.001);
  Rig.Read();
  for (char const* const name : {"Machine0", "Machine2"}) {
    EXPECT_NEAR(Shown().Find(name)->Point("RightShaft").y(), 0, 1e-4);
    EXPECT_GT(Shown().Find(name)->Point("F2_Pivot").y(), 0.1);
    EXPECT_LT(Shown().Find(name)->Haze, unsetHaze);
  }
}

TEST_F(HorizontalSceneTest, ThermalValuesAtTheFeetAreDrawnThere) {
  using enum ShaftDataModel::ThermPosition;
  ASSERT_TRUE(Data.TrySetFootCount(1, 3));
  for (int i = 0; i < 3; ++i) Data.SetDistanceValue(1, i, 100 + 700 * i);
  Data.SetCurrentVeruMenuItem(2);
  auto const levels = [this] {
    SceneObject const* const machine =
        Go({State::Prepare, State::ThermalCompMachine, State::ThermalCompMachineV}).Find("Machine2");
    return std::pair(machine->Point("F1_Pivot").y(), machine->Point("F3_Pivot").y());
  };
  auto const before = levels();
  Data.SetThermalCompensation(1, Direction::V, First, 0.2);
  Data.SetThermalCompensation(1, Direction::V, Last, -0.3);
  auto const after = levels();
  EXPECT_GT(after.first, before.first + 0.05);
  EXPECT_LT(after.second, before.second - 0.05);
}

TEST_F(HorizontalSceneTest, ATrainShowsTheCouplingsThatAreWorkedOn) {
  Data.SetMode(ShaftAppMode::Train);
  Data.AddMachine();
  Data.AddMachine();
  Data.SetFirstPrepareMachine(1);
  EXPECT_EQ(Go({State::Prepare, State::PrepareIdle}).Headers.keys(),
            QStringList({"Slot2", "Slot3", "Slot4", "Slot5", "Slot6"}));

  // Beside the keypad, the fields on the floor stay in one row.
  auto const fields = Shown().Annotations.Inputs;
  for (Dimensions::Input const& field : fields) {
    Controller->SetFocusedFieldKey(field.Key);
    auto const& shown = Go({State::Prepare, State::DistanceInput, State::DistanceInputField}).Annotations;
    EXPECT_TRUE(shown.FindInput(field.Key)) << qPrintable(field.Key);
    EXPECT_LE(std::ranges::count(shown.Inputs, true, &Dimensions::Input::Horizontal), 5) << qPrintable(field.Key);
  }

  Data.SetCurrentCouplingIndex(2);
  QList<ScenePlate> const plates = Go({State::Result, State::ResultV}).Plates;
  ASSERT_EQ(plates.size(), 2);
  EXPECT_EQ(plates[1].Text, Data.Coupling(2).Label);
  EXPECT_EQ(plates[1].Background, QColor(236, 182, 0));
  EXPECT_NE(plates[0].Background, plates[1].Background);

  Data.SetActiveCouplingIndex(1);
  Go({State::Adjust, State::AdjustV});
  for (int const slot : {0, 2, 4, 6})
    EXPECT_EQ(Shown().Find(QStringLiteral("Machine%1").arg(slot)) != nullptr, slot == 2 || slot == 4) << slot;

  EXPECT_GT(ReportMachineImage(Data, 3).Find("Machine4")->Haze, 0);
  EXPECT_GT(ReportMachineImage(Data, 0).Find("Machine2")->Haze, 0);
  EXPECT_TRUE(ReportMachineImage(Data, 4).Annotations.Inputs.isEmpty());
  EXPECT_EQ(ReportSoftfootImage(Data, 1).Objects.size(), 1);
}

}  // namespace
}  // namespace Kavrel::Orvo::Shaft
