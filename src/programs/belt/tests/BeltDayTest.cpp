#include <random>

#include "devices/services/detectors/DetectorModel.h"
#include "programs/belt/PulvoProgram.h"
#include "programs/belt/tests/ModelSheave.h"
#include "programs/framework/tests/ProgramFixture.h"

namespace Kavrel::Orvo::Pulvo {
namespace {

using On = PulvoFSMEvent;

// A motor beside a machine, as they stand in the hall, and what the technician knows of them.
struct Drive {
  ModelSheave Motor;    // its face, against that of the stationary sheave
  double FaceM, FaceS;  // from the face to the first groove
  double EnteredF1F2 = NAN, EnteredM = NAN, EnteredS = NAN;
  std::optional<ModelSheave> Found{}, Last{};  // at the first and at the last reading
};

// Random working days: whatever a technician may do, in any order. After each step the results are compared with the
// position of the motor's feet and of its grooves. ORVO_DAYS is the number of days, ORVO_SEED the first of them.
class BeltDayTest : public RunningProgram<PulvoProgram> {
 protected:
  BeltDayTest() : RunningProgram(ProgramType::Pulvo) { TakeUnit(); }

  int Pick(int count) { return std::uniform_int_distribution(0, count - 1)(m_Random); }
  // In steps of a hundredth, and never so small that it is unclear which foot is the lower one.
  double Length(double from, double to) {
    double const value = std::uniform_int_distribution<int>(std::lround(from * 100), std::lround(to * 100))(m_Random);
    return std::copysign(std::max(0.3, std::abs(value / 100)), value);
  }
  ModelSheave AnyPose(ModelSheave motor) {
    motor.F2Higher = Length(-4, 4);
    motor.F2NearerToS = Length(-4, 4);
    motor.StandsOut = Length(-5, 5);
    return motor;
  }
  Drive AnyDrive() {
    ModelSheave const motor{.IsLeft = Pick(2) == 1, .F1F2 = std::abs(Length(150, 900))};
    return {.Motor = AnyPose(motor), .FaceM = std::abs(Length(2, 40)), .FaceS = std::abs(Length(2, 40))};
  }

  void TakeUnit() {
    List(m_Unit, UnitType::Pulvo, DetectorTypes::Orvo_Pulvo, LaserType::Line);
    if (!Slot().Selected()) Slot().Select(m_Unit);
  }
  double Inclination() { return (m_Drive.Motor.IsLeft ? 270 : 90) + Pick(9) - 4; }
  void Report(PulvoDetectorModel& unit, std::array<double, 3> const& y, double inclination) {
    Time.Advance(0.05);
    Frames.Step();
    unit.UpdateProperties(
        {{Property::Psd0Y, y[0]}, {Property::Psd1Y, y[1]}, {Property::Psd2Y, y[2]}, {Property::IncXY, inclination}});
  }
  // On its way into the technician's hand, the unit may see the laser for a moment.
  void TakeOffOrMount() {
    m_IsMounted = !m_IsMounted;
    auto* const unit = Program->MeasurementModel.Detector();
    if (m_IsMounted || !m_Drive.Last || !unit) return;
    for (int i = 0; i < 3; ++i) Report(*unit, {Length(-5, 5), Length(-5, 5), Length(-5, 5)}, Inclination());
  }
  // In the technician's hand, or on the sheave, where it points at the laser.
  void Read() {
    auto* const unit = Program->MeasurementModel.Detector();
    if (!unit || unit->State() != DetectorState::Connected) return;
    std::array<double, 3> y = m_IsMounted ? m_Drive.Motor.Readings() : std::array<double, 3>{NAN, NAN, NAN};
    if (!m_IsMounted && Pick(2) == 1) y[Pick(3)] = Length(-5, 5);
    for (int i = 0; i < 22; ++i) Report(*unit, y, m_IsMounted ? Inclination() : Pick(360));
    if (!m_IsMounted || !Program->MeasurementModel.IsMeasure() || Data().IsLocked()) return;
    if (!m_Drive.Found) m_Drive.Found = m_Drive.Motor;
    m_Drive.Last = m_Drive.Motor;
  }

  // Does what the page says.
  void Correct() {
    PulvoCalc const& result = Program->MeasurementModel.Result();
    if (!m_IsMounted || !Program->MeasurementModel.IsMeasure() || std::isnan(result.Offset()) || Data().IsLocked())
      return;
    ModelSheave& motor = m_Drive.Motor;
    motor.StandsOut -= result.Offset();
    if (m_Drive.EnteredF1F2 == motor.F1F2) {
      // Positive: remove shims, and away from S.
      double const down = result.AdjustFoot1() ? result.VerticalAdjustmentFoot1() : result.VerticalAdjustmentFoot2();
      double const away =
          result.AdjustFoot1() ? result.HorizontalAdjustmentFoot1() : result.HorizontalAdjustmentFoot2();
      double const side = result.AdjustFoot1() ? 1 : -1;
      motor.F2Higher += side * down;
      motor.F2NearerToS += side * away;
    }
    Read();
    EXPECT_NEAR(Program->MeasurementModel.Result().Offset(), 0, 0.01);
    if (m_Drive.EnteredF1F2 != motor.F1F2) return;
    EXPECT_NEAR(motor.F2Higher, 0, 0.03);
    EXPECT_NEAR(motor.F2NearerToS, 0, 0.03);
    motor = AnyPose(motor);  // and the belt is tightened
    Read();
  }

  void Type(double& entered, double value, void (PulvoDataModel::*set)(double)) {
    if (Data().IsLocked()) return;
    entered = value;
    (Data().*set)(value);
  }
  void ChooseSide() {
    bool const isByHand = Pick(2) == 1;
    if (isByHand) {
      Data().SetDetectorOrientation(m_Drive.Motor.IsLeft ? DetectorOrientation::Left : DetectorOrientation::Right);
    } else {
      Data().EnableAutoOrientation();
    }
  }
  // The path of the file that `store` makes; empty without one.
  QString FileOf(std::function<void()> const& store) {
    QDir const folder(Storage.GetPath(Location::Measurements));
    QStringList const before = folder.entryList({"*.zip"}, QDir::Files);
    store();
    QStringList made = folder.entryList({"*.zip"}, QDir::Files);
    made.removeIf([&](QString const& name) { return before.contains(name); });
    return made.isEmpty() ? QString() : folder.filePath(made.front());
  }
  void Load(QString const& file) {
    Close();
    ASSERT_TRUE(Sessions.LoadSession(file).Successful());
    Open();
    TakeUnit();
    Compare();
  }
  // Another drive with the same distances, from a template of this one.
  void BeginFromTemplate() {
    QString const file = FileOf([this] { Sessions.CreateTemplate("Drive", false, false, false, {}); });
    Compare();
    m_Drive.Motor = AnyPose(m_Drive.Motor);
    m_Drive.Found = m_Drive.Last = {};
    m_IsMounted = false;
    Load(file);
    QFile::remove(file);
  }
  // Finished, and later opened and unlocked, with another drive in between.
  void DoAnotherJob() {
    if (!Program->CanFinalize()) return;
    QString const finished = FileOf([this] {
      if (!Data().IsLocked()) Program->Lock({});
    });
    if (finished.isEmpty()) return;
    Close();

    Drive const drive = std::exchange(m_Drive, AnyDrive());
    Sessions.StartSession(ProgramType::Pulvo);
    Open();
    TakeUnit();
    Compare();
    m_IsMounted = true;
    Program->FSM.Fire(On::Measure);
    Read();
    Compare();
    Sessions.CompleteAutoSave();
    Close();

    m_Drive = drive;
    Load(finished);
    QFile::remove(finished);
    Program->Unlock();
    Data().AllowReadings();
  }

  void Step() {
    switch (Pick(14)) {
      case 0:
      case 1:
        return Program->FSM.Fire(On::Measure);
      case 2:
        return Program->FSM.Fire(On::Prepare);
      case 3:
        return Program->FSM.Fire(On::Report);
      case 4:
      case 5:
        return TakeOffOrMount();
      case 6:
        return Type(m_Drive.EnteredF1F2, Pick(4) == 0 ? NAN : m_Drive.Motor.F1F2, &PulvoDataModel::SetDistanceF1F2);
      case 7:
        Type(m_Drive.EnteredM, Pick(4) == 0 ? NAN : m_Drive.FaceM, &PulvoDataModel::SetSheaveWidthM);
        return Type(m_Drive.EnteredS, Pick(4) == 0 ? NAN : m_Drive.FaceS, &PulvoDataModel::SetSheaveWidthS);
      case 8:
        return ChooseSide();
      case 9:
        return Correct();
      case 10: {  // out of reach, or another unit
        List(m_Unit, UnitType::Pulvo, DetectorTypes::Orvo_Pulvo, LaserType::Line, DetectorState::Offline);
        if (Pick(2) == 0) return;
        Slot().ClearSelected();
        m_Unit = 70001 + Pick(3);
        return TakeUnit();
      }
      case 11:
        Reopen();
        return TakeUnit();
      case 12:
        return BeginFromTemplate();
      default:
        return DoAnotherJob();
    }
  }

  static void Compare(PulvoCalc const& calc, std::optional<ModelSheave> const& pose, Drive const& drive) {
    if (!pose) {
      EXPECT_TRUE(std::isnan(calc.Offset()) && std::isnan(calc.VerticalAngle()));
      return;
    }
    auto const entered = [](double value) { return std::isnan(value) ? 0 : value; };
    EXPECT_NEAR(calc.Offset(), pose->StandsOut + entered(drive.EnteredS) - entered(drive.EnteredM), 0.002);
    if (std::isnan(drive.EnteredF1F2)) {
      EXPECT_TRUE(std::isnan(calc.VerticalAdjustmentFoot1()) && std::isnan(calc.VerticalAdjustmentFoot2()));
      return;
    }
    // The readings have three decimals, and their sensors are 40 mm apart.
    double const accuracy = 0.001 / 40 * drive.EnteredF1F2 + 1e-6;
    bool const isF1Low = pose->F2Higher > 0;
    EXPECT_EQ(calc.AdjustFoot1(), isF1Low);
    EXPECT_NEAR(isF1Low ? calc.VerticalAdjustmentFoot1() : calc.VerticalAdjustmentFoot2(), -std::abs(pose->F2Higher),
                accuracy);
    EXPECT_NEAR(isF1Low ? calc.HorizontalAdjustmentFoot1() : calc.HorizontalAdjustmentFoot2(),
                isF1Low ? -pose->F2NearerToS : pose->F2NearerToS, accuracy);
  }
  void Compare() {
    {
      SCOPED_TRACE("result");
      Compare(Program->MeasurementModel.Result(), m_Drive.Last, m_Drive);
    }
    SCOPED_TRACE("as found");
    Compare(Program->MeasurementModel.AsFound(), m_Drive.Found, m_Drive);
  }
  PulvoDataModel& Data() { return Program->DataModel; }

  std::mt19937 m_Random;
  std::int32_t m_Unit = 70001;
  bool m_IsMounted = false;
  Drive m_Drive;
};

TEST_F(BeltDayTest, EveryResultFitsTheMachine) {
  constexpr int StepsADay = 40;
  int const days = qEnvironmentVariableIsSet("ORVO_DAYS") ? qEnvironmentVariableIntValue("ORVO_DAYS") : 10;
  int const first = qEnvironmentVariableIntValue("ORVO_SEED");
  for (int seed = first; seed < first + days && !HasFailure(); ++seed) {
    m_Random.seed(seed);
    Close();
    Sessions.StartSession(ProgramType::Pulvo);
    Open();
    m_IsMounted = false;
    m_Drive = AnyDrive();
    for (int step = 0; step < StepsADay && !HasFailure(); ++step) {
      SCOPED_TRACE(testing::Message() << "day " << seed << ", step " << step);
      Step();
      TakeUnit();
      Read();
      Compare();
    }
  }
}

}  // namespace
}  // namespace Kavrel::Orvo::Pulvo
