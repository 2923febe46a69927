#include <random>

#include "devices/services/detectors/DetectorModel.h"
#include "programs/belt/PulvoProgram.h"
#include "programs/belt/tests/ModelSheave.h"
#include "programs/framework/tests/ProgramFixture.h"
#include "testing/HallSignals.h"

namespace Kavrel::Orvo::Pulvo {
namespace {

using On = PulvoFSMEvent;

// A motor beside a machine, as they stand in the hall, and what the technician knows of them.
struct Drive {
  ModelSheave Motor;    // its face, against that of the stationary sheave
  double FaceM, FaceS;  // from the face to the first groove
  double EnteredF1F2 = NAN, EnteredM = NAN, EnteredS = NAN;
  std::optional<ModelSheave> Found{}, Last{};  // at the first and at the last reading
  bool IsPractice = false;                     // only a simulated unit has measured it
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
    Sessions.CurrentSession()->AddSimulatedUnit(Simulated);
  }
  double Inclination() { return (m_Drive.Motor.IsLeft ? 270 : 90) + Pick(9) - 4; }
  double Between(double from, double to) { return std::uniform_real_distribution(from, to)(m_Random); }
  // Every third hall is quiet.
  HallSignals AnyHall() {
    HallSignals hall(m_Random());
    if (Pick(3) == 0) return hall;
    hall.SpotNoise = Between(0.002, 0.1);
    hall.Vibration = Between(0, 0.1);
    hall.Drift = 0.01;
    hall.Outliers = Pick(2) * 0.01 / 3;  // for each sensor
    hall.Interval = Pick(2) * Between(0.05, 0.67);
    hall.Delay = Between(0, 0.5);
    hall.PacketTime = Pick(2) * Between(0.5, 1.3);
    hall.PauseTime = Pick(2) * Between(0.3, 4);
    return hall;
  }
  // How far a reading can be off.
  double Noise() const { return 5 * m_Hall.SpotNoise + m_Hall.Vibration + 4 * m_Hall.Drift; }
  // Until the device has sent enough for the values as found.
  double RestTime() const {
    double const readings = 12 * std::max(m_Hall.Interval, m_Hall.PacketTime);  // one of each packet
    return PulvoDataModel::MountingTime + 1.1 + readings + m_Hall.Delay + m_Hall.PauseTime + 20 * m_Hall.SpotNoise +
           (m_Hall.Outliers > 0 ? 3 : 0);
  }

  void Report(std::array<double, 3> const& y, double inclination) {
    Time.Advance(0.05);
    Frames.Step();
    auto const* const unit = Program->MeasurementModel.Detector();
    if (!unit || unit->State() != DetectorState::Connected) return;
    double const time = Frames.Time();
    ReadR reply(0, 0);
    reply.Target = unit->SerialNumber();
    reply.Values = {{Property::Psd0Y, y[0] + m_Hall.Spot(time)},
                    {Property::Psd1Y, y[1] + m_Hall.Spot(time)},
                    {Property::Psd2Y, y[2] + m_Hall.Spot(time)},
                    {Property::IncXY, inclination}};
    m_Hall.Send(time, [this, reply] { Manager.HandleReadR(reply); });
  }
  // By a hand, while the beam still meets the sensors. The page may change before the device is at the sheave. A slower
  // hand is taken for a device at rest when the radio sends in packets and pauses.
  void TakeOffOrMount() {
    constexpr double Way = 10;                  // mm
    double const step = Between(5, 20) * 0.05;  // mm in the time of a reading
    double const change = Pick(2) * Between(0, Way - 1);
    for (double way = 0; way < Way; way += step) {
      double const distance = m_IsMounted ? way : Way - way;
      std::array<double, 3> y = m_Drive.Motor.Readings();
      for (int i = 0; i < 3; ++i) y[i] += distance * (1 + 0.2 * i);
      Report(y, Inclination());
      if (way < change && way + step >= change)
        Program->FSM.Fire(std::array{On::Measure, On::Prepare, On::Report}[Pick(3)]);
    }
    m_IsMounted = !m_IsMounted;
  }
  // In the technician's hand, or on the sheave, where it points at the laser.
  void Read() {
    std::array<double, 3> y = m_IsMounted ? m_Drive.Motor.Readings() : std::array<double, 3>{NAN, NAN, NAN};
    if (!m_IsMounted && Pick(2) == 1) y[Pick(3)] = Length(-5, 5);
    for (double const end = Time.Seconds() + RestTime(); Time.Seconds() < end;)
      Report(y, m_IsMounted ? Inclination() : Pick(360));
    PulvoMeasurementModel const& model = Program->MeasurementModel;
    bool const isMeasured = m_IsMounted && model.IsMeasure() && model.Detector() && !Data().IsLocked();
    // When the page changed while the device was moved, there may be a result or not.
    if (!isMeasured && !model.Result().ArePSDValuesValid()) return;
    bool const isReal = isMeasured && model.Detector()->SerialNumber() != Simulated;
    if (!m_Drive.Found || (m_Drive.IsPractice && isReal)) {
      m_Drive.Found = m_Drive.Motor;
      m_Drive.IsPractice = !isReal;
    }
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
    EXPECT_NEAR(Program->MeasurementModel.Result().Offset(), 0, 0.01 + 2 * Noise());
    if (m_Drive.EnteredF1F2 != motor.F1F2) return;
    EXPECT_NEAR(motor.F2Higher, 0, Accuracy(motor));
    EXPECT_NEAR(motor.F2NearerToS, 0, Accuracy(motor));
    motor = AnyPose(motor);  // and the belt is tightened
    Read();
  }

  void Type(double& entered, double value, void (PulvoDataModel::*set)(double)) {
    if (Data().IsLocked()) return;
    entered = value;
    (Data().*set)(value);
  }
  // The other side first, by mistake. A side that is chosen by hand also holds for the values as found.
  void ChooseSide() {
    bool const isLeft = m_Drive.Motor.IsLeft,
               isByHand = Pick(2) == 1 && m_Drive.Found.value_or(m_Drive.Motor).IsLeft == isLeft;
    Data().SetDetectorOrientation(isLeft ? DetectorOrientation::Right : DetectorOrientation::Left);
    if (!isByHand) return Data().EnableAutoOrientation();
    Data().SetDetectorOrientation(isLeft ? DetectorOrientation::Left : DetectorOrientation::Right);
  }
  // Laser and device are exchanged, or the device is on another drive: its motor is on the other side. That is put
  // right on the measurement page.
  void MeasureTheWrongSheave() {
    if (Data().IsLocked() || !Data().IsAutoOriented()) return;
    ModelSheave const motor = m_Drive.Motor;
    m_Drive.Motor = AnyPose({.IsLeft = !motor.IsLeft, .F1F2 = motor.F1F2});
    m_IsMounted = true;
    Program->FSM.Fire(std::array{On::Measure, On::Prepare, On::Report}[Pick(3)]);
    Read();
    if (Program->MeasurementModel.IsMeasure()) Compare();
    m_Drive.Motor = motor;
    m_IsMounted = false;
    Read();
    m_IsMounted = true;
    Program->FSM.Fire(On::Measure);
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
    m_Drive.Motor = AnyPose({.IsLeft = Pick(2) == 1, .F1F2 = m_Drive.Motor.F1F2});
    m_Drive.Found = m_Drive.Last = {};
    m_IsMounted = false;
    Load(file);
    QFile::remove(file);
  }
  // Finished, and later opened, with another drive in between. It is unlocked, or its next check begins.
  void DoAnotherJob() {
    if (!Program->CanFinalize()) return;
    QString const finished = FileOf([this] {
      if (!Data().IsLocked()) Program->Lock({});
    });
    if (finished.isEmpty()) return;
    m_IsMounted = false;
    Read();  // the last readings of this drive arrive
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
    if (Pick(2) == 1) {
      Program->Unlock();
      return Data().AllowReadings();
    }
    Close();
    Sessions.BeginNewCheck();
    Open();
    m_Drive.Found = m_Drive.Last = {};
  }

  void Step() {
    switch (Pick(15)) {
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
      case 13:
        return MeasureTheWrongSheave();
      default:
        return DoAnotherJob();
    }
  }

  // Of the positions of the feet: the readings have three decimals, and their sensors are 40 mm apart.
  double Accuracy(ModelSheave const& motor) const { return (0.001 + 2 * Noise()) / 40 * motor.F1F2 + 1e-6; }
  void Compare(PulvoCalc const& calc, std::optional<ModelSheave> const& pose, Drive const& drive) const {
    if (!pose) {
      EXPECT_TRUE(std::isnan(calc.Offset()) && std::isnan(calc.VerticalAngle()));
      return;
    }
    auto const entered = [](double value) { return std::isnan(value) ? 0 : value; };
    EXPECT_NEAR(calc.Offset(), pose->StandsOut + entered(drive.EnteredS) - entered(drive.EnteredM), 0.002 + Noise());
    if (std::isnan(drive.EnteredF1F2)) {
      EXPECT_TRUE(std::isnan(calc.VerticalAdjustmentFoot1()) && std::isnan(calc.VerticalAdjustmentFoot2()));
      return;
    }
    double const accuracy = Accuracy(*pose);
    bool const lowersF1 = calc.AdjustFoot1();
    EXPECT_TRUE(lowersF1 == (pose->F2Higher > 0) || std::abs(pose->F2Higher) < accuracy);
    EXPECT_NEAR(lowersF1 ? -calc.VerticalAdjustmentFoot1() : calc.VerticalAdjustmentFoot2(), pose->F2Higher, accuracy);
    EXPECT_NEAR(lowersF1 ? -calc.HorizontalAdjustmentFoot1() : calc.HorizontalAdjustmentFoot2(), pose->F2NearerToS,
                accuracy);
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

  static constexpr std::int32_t Simulated = 70003;

  std::mt19937 m_Random;
  std::int32_t m_Unit = 70001;
  bool m_IsMounted = false;
  Drive m_Drive;
  HallSignals m_Hall;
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
    m_Hall = AnyHall();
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
