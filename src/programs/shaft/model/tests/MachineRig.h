#pragma once

#include <random>

#include "devices/bus/catalogue/DetectorDatabase.h"
#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/bus/catalogue/PsdMode.h"
#include "devices/demo/ModelMachine.h"
#include "devices/services/detectors/PsdDetectorModel.h"
#include "gui/controls/tests/LiveDevices.h"
#include "programs/shaft/model/measuring/ShaftMeasurementInstanceHandler.h"
#include "programs/shaft/model/tests/RayTrace.h"
#include "testing/HallSignals.h"

namespace Kavrel::Orvo::Shaft {

// Two detectors on a model machine, without a device side. The first slot takes M and the second one S.
class MachineRig {
 public:
  static constexpr std::int32_t SerialS = 70001, SerialM = 70002;
  static constexpr double ReadingTime = 0.05;  // s

  explicit MachineRig(LiveDevices& devices) : m_Devices(devices) {}

  // For tests without a program.
  void DeclareSlots() {
    using enum DetectorTypes;
    m_Devices.Manager.Configure(DevicePriority::None,
                                {{"M", {OrvoHol_M, OrvoCuv_LM_M_28}}, {"S", {OrvoHol_S, OrvoCuv_LM_S_28}}});
  }
  void Connect(LaserType laser = LaserType::PointDualAxis) {
    using enum DetectorTypes;
    laser == LaserType::Line ? Connect(OrvoCuv_LM_M_28, OrvoCuv_LM_S_28) : Connect(OrvoHol_M, OrvoHol_S);
  }
  void Connect(DetectorTypes m, DetectorTypes s) {
    m_Models = {m, s};
    m_Laser = DetectorDatabase::Find(m)->Psd->PsdType;
    Bodies.IsLine = m_Laser == LaserType::Line;
    for (auto const type : {UnitType::M, UnitType::S}) {
      List(type, DetectorState::Connected);
      m_Devices.Slot(type == UnitType::M ? 0 : 1).Select(Set + (type == UnitType::M ? SerialM : SerialS));
    }
    Rest();
  }
  void List(UnitType type, DetectorState state) {
    bool const isM = type == UnitType::M;
    auto const model = isM ? m_Models.first : m_Models.second;
    ListR reply(0, 0);
    reply.Resources = {{Set + (isM ? SerialM : SerialS),
                        {{Property::Type, type},
                         {Property::EMTY, static_cast<std::int32_t>(model)},
                         {Property::LaserType, m_Laser},
                         {Property::WarningThreshold, 0.3},
                         {Property::PsdFixtureOffset, Machine.FixtureOffset},
                         {Property::ConnectionState, static_cast<std::int32_t>(state)}}}};
    m_Devices.Manager.HandleListR(reply);
  }

  // One reading of each detector.
  void Read() {
    m_Devices.Time.Advance(ReadingTime);
    m_Devices.Frames.Step();
    ConfirmModes();
    Report(Set + SerialS, Machine.S(AngleS).Inclinometer - Bodies.S.Apart - Bodies.S.Roll,
           Bodies.OnS(Machine, AngleS, AngleM));
    if (!IsMAway)
      Report(Set + SerialM, Machine.M(AngleM).Inclinometer + Bodies.M.Apart + Bodies.M.Roll,
             Bodies.OnM(Machine, AngleS, AngleM));
  }
  // For long enough that the filters settle.
  void Rest() { Rest(2 + Hall.SettlingTime()); }
  void Rest(double seconds) {
    for (auto readings = std::lround(seconds / ReadingTime); readings > 0; --readings) Read();
  }
  // Turns both shafts, a step for each reading.
  void Turn(double angle, double step = 1) {
    while (AngleS != angle) {
      TurnS(std::abs(angle - AngleS) <= step ? angle : AngleS + std::copysign(step, angle - AngleS));
      Read();
      if (IsInHall && std::bernoulli_distribution(0.03)(m_Random)) {
        Rest(std::uniform_real_distribution(0.1, 1.5)(m_Random));
        TurnS(AngleS - std::copysign(step, angle - AngleS));
      }
    }
  }
  // Puts both shafts there at once.
  void GoTo(double angle) {
    TurnS(angle);
    Rest();
  }
  void TurnS(double angle) {
    AngleS = angle;
    AngleM = AreCoupled ? Hall.Follow(AngleS, AngleM) : AngleWhereMMatches() + HandError;
  }

  // Begins a value or a sweep. The radio may be silent for a moment.
  void Begin(ShaftMeasurementInstanceHandler& handler) {
    handler.TakeValue();
    for (int tries = 0; !handler.Acquiring() && tries < 20; ++tries) {
      Rest();
      handler.TakeValue();
    }
  }
  void EndSweep(ShaftMeasurementInstanceHandler& handler) {
    for (int tries = 0; handler.Acquiring() && tries < 20; ++tries) {
      if (handler.CanTakeValue()) handler.TakeValue();
      Rest();
    }
  }
  void TakePoint(ShaftMeasurementInstanceHandler& handler, double angle) {
    GoTo(angle);
    int const before = handler.ValuesCount();
    for (int tries = 0; handler.ValuesCount() == before && tries < 20; ++tries) {
      Begin(handler);
      for (int readings = 0; handler.Acquiring() && readings < 2000; ++readings) Read();
    }
  }
  // In an uncoupled sweep: S is held at the angle, and M is turned past it. The beams meet within 5 degrees.
  void Pass(double angle, int slowness = 1) {
    AngleS = angle;
    for (int step = -32; step <= 32; ++step) {
      AngleM = AngleWhereMMatches() + step * 0.25;
      Hit = std::abs(step) < 20;
      // Slowly enough for ten readings.
      Rest(slowness * std::max(ReadingTime, Hall.ReadingInterval() / 4));
    }
  }
  // A whole measurement by any method that reads detectors. The handler must be active.
  void Measure(ShaftMeasurementInstanceHandler& handler, MeasurementMethod method) {
    handler.SetMethod(method);
    if (method == MeasurementMethod::Sweep) {
      GoTo(100);
      Begin(handler);
      Turn(-100);
      EndSweep(handler);
    } else if (method == MeasurementMethod::UncoupledSweep) {
      Begin(handler);
      for (double const angle : {90, 0, -90, -180}) {
        int const before = handler.ValuesCount();
        for (int slowness = 1; slowness < 6 && handler.ValuesCount() == before; ++slowness) Pass(angle, slowness);
      }
      EndSweep(handler);
      Hit = true;
    } else if (method == MeasurementMethod::MultiPoint) {
      for (double const angle : {120, 50, -20, -90, -160}) TakePoint(handler, angle);
    } else {
      double const reach = method == MeasurementMethod::Swaylo ? 35 : 90;
      for (double const angle : {reach, 0.0, -reach}) TakePoint(handler, angle);
    }
    Rest();
  }

  ModelMachine Machine;
  RayTrace Bodies;
  double AngleS = 0, AngleM = 0;
  // The beams reach the detectors.
  bool Hit = true;
  // M is out of reach, which is noticed only later.
  bool IsMAway = false;
  // Added to the serial numbers. Detectors of another type are others.
  std::int32_t Set = 0;
  // Added to both inclinations, as by a machine that is not level.
  double Tilt = 0;
  // On a vertical shaft the inclinations are random.
  bool IsUpright = false;
  // Without a coupling, M is turned by hand until its sensor shows the angle of S, to within so many degrees.
  bool AreCoupled = true;
  double HandError = 0;
  // The signals, and the play of the coupling.
  Orvo::Hall Hall;
  // The shafts are turned by jerks, with stops and a little back.
  bool IsInHall = false;

 private:
  double AngleWhereMMatches() const { return AngleS + Bodies.S.Apart + Bodies.S.Roll - Bodies.M.Apart - Bodies.M.Roll; }
  void ConfirmModes() {
    for (auto const& message : std::exchange(m_Devices.Proxy.Sent, {})) {
      auto const* const write = message->As<Write>();
      auto const* const mode = write ? write->Values.Get(Property::Mode) : nullptr;
      if (!mode) continue;
      m_ReadsOnlyY[write->Target] = mode->UnboxInt() < static_cast<int>(PsdMode::NormalXY);
      auto const reply = std::make_shared<WriteR>(write->Id, write->SequenceNumber);
      reply->Values = write->Values;
      m_Devices.Proxy.Receive(reply);
    }
  }
  void Report(std::int32_t serial, double inclinometer, RayTrace::Spot const& spot) {
    bool const hasX = m_Laser == LaserType::PointDualAxis && !m_ReadsOnlyY[serial];
    // Real detectors never repeat a reading exactly.
    double const jitter = 1e-4 * (++m_Readings % 3 - 1), time = m_Devices.Frames.Time();
    bool const isM = serial == Set + SerialM;
    HallSignals& hall = isM ? Hall.M : Hall.S;
    double const angle = IsUpright ? std::uniform_real_distribution(0.0, 360.0)(m_Random)
                                   : inclinometer + (isM ? Tilt : -Tilt) + hall.Angle();
    auto const& size = DetectorDatabase::Find(m_Models.first)->Psd->Size;
    bool const isHit = Hit && !(std::abs(spot.X) > size.Width / 2) && std::abs(spot.Y) < size.Height / 2;
    ReadR reply(0, 0);
    reply.Target = serial;
    reply.Values = {{Property::Psd0X, isHit && hasX ? spot.X + hall.Spot(time) : NoValue},
                    {Property::Psd0Y, isHit ? spot.Y + jitter + hall.Spot(time) : NoValue},
                    {Property::IncXY, angle - 360 * std::floor(angle / 360)},
                    {Property::Temperature, 21.0}};
    // Of the readings that arrive together, the application sees the newest.
    hall.Send(time, [this, reply] { m_Newest = reply; });
    if (m_Newest) m_Devices.Manager.HandleReadR(*std::exchange(m_Newest, {}));
  }

  LiveDevices& m_Devices;
  std::pair<DetectorTypes, DetectorTypes> m_Models{DetectorTypes::OrvoHol_M, DetectorTypes::OrvoHol_S};
  LaserType m_Laser = LaserType::PointDualAxis;
  std::map<std::int32_t, bool> m_ReadsOnlyY;
  int m_Readings = 0;
  std::optional<ReadR> m_Newest;
  std::mt19937 m_Random{1};
};

}  // namespace Kavrel::Orvo::Shaft
