#pragma once

#include <thread>

#include "devices/bluez/tests/FakeBlueZ.h"
#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/demo/ModelMachine.h"
#include "platform/FrameLoop.h"
#include "testing/HallSignals.h"

namespace Kavrel::Orvo {

// An S detector and two M detectors on a model machine, behind a simulated Bluetooth service.
class RadioRig {
 public:
  enum Unit { S, M, SpareM };

  RadioRig() {
    Bluetooth.Start({"adapter 0"});
    for (Unit const unit : {S, M, SpareM}) {
      auto const type = static_cast<int>(unit == S ? DetectorTypes::OrvoHol_S : DetectorTypes::OrvoHol_M);
      auto& detector = m_Detectors.Units[AddressOf(unit)];
      detector.DeviceType = static_cast<std::uint8_t>(type);
      detector.Version = 271;  // the last one that always reads both axes
      Bluetooth.Do(FakeBlueZ::Unit(AddressOf(unit), SerialOf(unit), type, FakeBlueZ::DetectorCharacteristics()));
    }
  }

  static std::int32_t SerialOf(Unit unit) { return 70001 + unit; }
  void SetManners(Unit unit, UnitManners const& manners) { m_Detectors.Units[AddressOf(unit)].Manners = manners; }
  void SetIsOn(Unit unit, bool isOn) { Bluetooth.Do("away " + AddressOf(unit) + (isOn ? " 0" : " 1")); }
  // From now on, each third frame brings a reading of each detector. Frames are slowed down to three times the speed of
  // real time, at which the readings still keep up.
  void Follow(FrameLoop& frames) {
    m_Frames = frames.Frame.Subscribe([this] {
      Bluetooth.Poll(0);
      if (++m_Frame % 3 != 0) return;
      std::this_thread::sleep_until(m_Next);
      m_Next = std::chrono::steady_clock::now() + std::chrono::milliseconds(50) / 3;
      if (IsSilent) return;
      double const time = static_cast<double>(m_Frame) / FrameLoop::FramesPerSecond;  // also when it starts again
      Send(S, Machine.S(AngleS), Hall.S, time);
      for (Unit const unit : {M, SpareM}) Send(unit, Machine.M(AngleM), unit == M ? Hall.M : m_SpareM, time);
    });
  }

  void TurnS(double angle) {
    AngleS = angle;
    AngleM = Hall.Follow(AngleS, AngleM);
  }

  FakeBlueZ Bluetooth;
  ModelMachine Machine;
  double AngleS = 0, AngleM = 0;
  bool Hit = true;  // the beams reach the detectors
  bool IsSilent = false;
  double Tilt = 0;         // added to both inclinations, as by a machine that is not level
  bool IsUpright = false;  // the inclinations say nothing, or are missing
  void Enter(Orvo::Hall const& hall) {
    Hall = hall;
    m_SpareM = hall.M;
  }
  Orvo::Hall Hall;

 private:
  static QString AddressOf(Unit unit) { return "00:11:22:33:44:5" + QString::number(unit); }

  void Send(Unit unit, ModelMachine::Reading const& reading, HallSignals& hall, double time) {
    constexpr double NoLaser = 1e6;
    // Real detectors never repeat a reading exactly.
    double const jitter = 1e-4 * (++m_Readings % 4 - 1.5), tilt = unit == S ? -Tilt : Tilt;
    bool const isMissing = IsUpright && m_Detectors.Units[AddressOf(unit)].Manners.Has(Manner::NoAngle);
    double const angle = IsUpright ? 97.0 * m_Readings : reading.Inclinometer + tilt + hall.Angle();
    double const x = reading.PsdX + Hall.Sideways(unit == S ? AngleM - AngleS : AngleS - AngleM) + hall.Spot(time);
    double const y = reading.PsdY + jitter + hall.Spot(time);
    QByteArray record(4, '\0');
    for (double const value :
         {Hit ? x : NoLaser, Hit ? y : NoLaser, isMissing ? 1e6 : angle - 360 * std::floor(angle / 360)})
      Append(record, static_cast<float>(value));
    hall.Send(time, [=, this] { Bluetooth.Notify(AddressOf(unit), LEGuids::QKHANDLE_MEASUREMENT_DATA, record); });
  }

  FakeDetectors m_Detectors{
      Bluetooth,
      {{AddressOf(S), SerialOf(S)}, {AddressOf(M), SerialOf(M)}, {AddressOf(SpareM), SerialOf(SpareM)}},
      DetectorTypes::OrvoHol_M};
  HallSignals m_SpareM;
  Subscription m_Frames;
  std::chrono::steady_clock::time_point m_Next;
  int m_Frame = 0, m_Readings = 0;
};

}  // namespace Kavrel::Orvo
