#include "programs/shaft/model/tests/MeasuringFixture.h"
#include "programs/shaft/scene/ShaftSceneFSM.h"
#include "scene/Scene.h"
#include "scene/view/ViewLayout.h"

namespace Kavrel::Orvo::Shaft {
namespace {

class VerticalSceneTest : public MeasuringFixture {
 protected:
  using State = ShaftFSMState;

  VerticalSceneTest() {
    Data.SetMode(ShaftAppMode::Vertical);
    Controller = CreateShaftScene(Data, Model, Frames);
  }

  SceneContent const& Enter(std::initializer_list<State> states) {
    for (State const state : states) Controller->EnterState(state);
    Frames.Step();
    return Controller->Main()->Content();
  }
  // Where a point appears in a view, from the view's middle.
  static QPointF OnScreen(SceneContent const& content, QVector3D point) {
    return ViewLayout{.Size{600, 400}}.Aim(content).Project(point) - QPointF(300, 200);
  }
  static QStringList FieldKeys(SceneContent const& content) {
    QStringList keys;
    for (auto const& input : content.Annotations.Inputs) keys << input.Key;
    keys.sort();
    return keys;
  }

  std::unique_ptr<ShaftSceneFSM> Controller;
};

TEST_F(VerticalSceneTest, PreparingShowsEveryFieldAndFollowsTheBoltsAndTheCoupling) {
  SceneContent const& content = Enter({State::Prepare, State::PrepareIdle});
  EXPECT_EQ(FieldKeys(content), (QStringList{"0-RPM", "0-S-C", "0-S-M", "Bolts", "FlangeDiameter"}));
  EXPECT_EQ(content.Headers.keys(), (QStringList{"Slot0", "Slot1", "Slot2"}));

  Data.SetBolts(8);
  Data.Coupling(0).SetCouplingType(TrainItemType::SpacerShaft);
  Frames.Step();
  EXPECT_EQ(content.Find("Flange")->Count, 8);
  EXPECT_EQ(FieldKeys(content), (QStringList{"0-A-B", "0-RPM", "0-S-A", "0-S-M", "Bolts", "FlangeDiameter"}));
}

TEST_F(VerticalSceneTest, TheMotorFadesWhileMeasuringAndNeverStaysAGhost) {
  SceneContent const prepare = Enter({State::Prepare});
  for (double const seconds : {0.2, 2.0}) {
    Controller->ExitState(State::Prepare);
    Enter({State::Measure});
    Rig.Rest(seconds);
    float const alpha = Controller->Main()->Shown("Motor")->Alpha;
    EXPECT_TRUE(seconds < 0.5 ? alpha > 0.3 && alpha < 0.9 : alpha == 0.1f) << alpha;
    Controller->ExitState(State::Measure);
    Enter({State::Prepare});
    Rig.Rest();
    EXPECT_EQ(Controller->Main()->Shown("Motor")->Alpha, 1);
    EXPECT_EQ(Controller->Main()->Content(), prepare);
  }
}

TEST_F(VerticalSceneTest, TheDetectorsGoFromNineToTwelveToThree) {
  Rig.Connect();
  Handler.SetMethod(MeasurementMethod::NineTwelveThree);
  SceneContent const& content = Enter({State::Measure});
  double angle = 90;
  for (QVector3D const direction : {QVector3D(-1, 0, 0), QVector3D(0, 0, 1), QVector3D(1, 0, 0)}) {
    Rig.Rest(5);
    for (QString const name : {"DetectorS", "DetectorM"}) {
      SceneObject const& detector = *content.Find(name);
      EXPECT_LT((detector.Point("Top") - detector.Place.Position).normalized().distanceToPoint(direction), 0.01);
    }
    Rig.TakePoint(Handler, std::exchange(angle, angle - 90));
  }
  EXPECT_GT(content.Find("DetectorM")->Place.Position.y(), content.Find("DetectorS")->Place.Position.y());
}

// A user who tapped the position that is drawn would move the machine the wrong way.
TEST_F(VerticalSceneTest, AdjustingShowsNoDetectorsUntilTheirPositionIsChosen) {
  SceneContent const& content = Enter({State::Adjust});
  EXPECT_FALSE(content.Find("DetectorS"));
  Model.LiveHandler.SetAdjustmentMode(AdjustmentMode::TwelveOClock);
  Frames.Step();
  EXPECT_TRUE(content.Find("DetectorS"));
  Model.LiveHandler.SetAdjustmentMode(AdjustmentMode::None);
  Frames.Step();
  EXPECT_FALSE(content.Find("DetectorS"));
}

TEST_F(VerticalSceneTest, PlusIsToTheRightInVAndToTheLeftInH) {
  Enter({State::Result, State::ResultVH});
  for (Direction const plane : Directions) {
    for (auto const& [offset, angle] : {std::pair{0.5, 0.0}, {-0.5, 0.0}, {0.0, 0.002}, {0.0, -0.002}}) {
      auto const result = std::make_shared<ShaftCalcContext>(Data, CalculationObjectType::AsLeft, false);
      bool const isV = plane == Direction::V;
      result->Couplings().at(0).Result->SetManualValues(isV ? 9 : offset, isV ? 9 : angle, isV ? offset : 9,
                                                        isV ? angle : 9);
      Model.SetGlobalResult(result);
      Frames.Step();
      SceneContent const& content = (isV ? Controller->Vertical() : Controller->Horizontal())->Content();
      Pose const motor = content.Find("Motor")->Place;
      double const low = OnScreen(content, motor.Map({})).x(), high = OnScreen(content, motor.Map({0, 4, 0})).x();
      auto const side = [&](double x) { return std::abs(x) < 1 ? 0 : (x > 0) == isV ? 1 : -1; };
      EXPECT_EQ(side(low), (offset > 0) - (offset < 0));
      EXPECT_EQ(side(high - low), (angle > 0) - (angle < 0));
      for (ScenePlate const& mark : content.Plates)
        EXPECT_EQ(side(OnScreen(content, mark.Position).x()), mark.Text == "12" || mark.Text == "3" ? 1 : -1);
    }
  }
}

// As VerticalShims counts them.
TEST_F(VerticalSceneTest, TheShimViewNumbersTheBoltsClockwiseFromNine) {
  Data.SetBolts(4);
  SceneContent const& content = Enter({State::Prepare, State::ShimView});
  EXPECT_FALSE(content.Find("Motor"));
  EXPECT_TRUE(content.Annotations.Inputs.isEmpty());
  int bolt = 0;
  for (QVector2D const direction : {QVector2D(-1, 0), QVector2D(0, -1), QVector2D(1, 0), QVector2D(0, 1)}) {
    QVector2D const seen(OnScreen(content, content.Points.value(QString("Bolt%1").arg(++bolt))));
    EXPECT_LT(seen.normalized().distanceToPoint(direction), 0.01);
  }
  Controller->ExitState(State::ShimView);
  Frames.Step();
  EXPECT_TRUE(content.Find("Motor"));
  EXPECT_FALSE(content.Camera.IsOrthographic);
}

}  // namespace
}  // namespace Kavrel::Orvo::Shaft
