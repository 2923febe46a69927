#pragma once

#include <array>
#include <atomic>
#include <cmath>
#include <variant>
#include <vector>

#include "platform/FrameLoop.h"
#include "platform/Host.h"

namespace Kavrel::Orvo {

// One of the values below, for a screen on which developers change them.
struct SimulationValue {
  char const* Name;
  std::variant<std::atomic<bool>*, std::atomic<double>*, std::atomic<float>*> Value;
  // What is offered; other values are taken, too.
  double Min = -INFINITY, Max = INFINITY;
};

// The values behind the simulated devices. The main thread may change them at any time; the devices read them on their
// own threads whenever they are asked for a value. Angles in degrees, battery in percent, temperature in °C.
struct SimulationSettings {
  // Raw values of the level's and the laser's three axes.
  std::atomic<double> TiltX = 0, TiltY = 0, TiltZ = 0;
  std::atomic<double> InclinometerZY = 0, InclinometerZX = 0, InclinometerXY = 0;
  std::atomic<bool> SimulateValues = false;  // the axes move automatically

  std::atomic<float> Time = 0;  // s, the clock by which everything moves
  std::atomic<bool> TemperatureWarning = false, ShakeWarning = false;
  std::atomic<double> BatteryPercentage = 100, Temperature = 27.6;
  std::atomic<bool> IsCharging = false;
  std::atomic<bool> IsHorizontal = true, IsVertical = false;
  std::atomic<bool> FailControl = false;  // the level and the laser refuse all control writes
  std::atomic<bool> Hit = true;           // the laser reaches the PSDs

 protected:
  // With the range of the inclinometers.
  std::vector<SimulationValue> CommonValues(double minAngle, double maxAngle);
};

// For the demo devices, which move on their own. Tilting a display unit with an accelerometer turns them.
class DemoSettings : public SimulationSettings {
 public:
  DemoSettings(FrameLoop& frames, Host const& host);

  std::atomic<bool> Hold = false;          // everything stands still
  std::atomic<bool> TakeVibValue = false;  // the vibration probe's next read takes a new value
  std::atomic<double> XOffset = 0, YOffset = 0;
  // For all simulated devices, also the test devices: the serial number of one that is out of reach (0: none, -1: all),
  // and how many seconds each takes to connect.
  std::atomic<double> OutOfReach = 0, ConnectTime = 0;
  std::atomic<double> SInclinometerOffset = 1;   // of the S devices
  std::atomic<float> InclinometerBaseValue = 0;  // of all devices with a PSD

  // The S and M devices show these spots in place of their own movement, the D device that of M; see DemoMachine.
  std::atomic<bool> IsOnShafts = false;
  std::atomic<double> SPsdX = 0, SPsdY = 0, MPsdX = 0, MPsdY = 0;

  // The belt device shows these heights in place of its own movement.
  std::atomic<bool> IsOnSheave = false;
  std::array<std::atomic<double>, 3> BeltPsdY{};

  // The vibration probe is on a machine, whose figures belong together, in place of its test signal.
  std::atomic<bool> IsOnRunningMachine = false;

  // In radian. Both sensors of the level and of the laser measure the same slopes.
  void SetSlopes(double x, double y);
  bool IsTurnedByTilting() const { return m_Host.AccelerationX().has_value(); }
  std::vector<SimulationValue> Values();

 private:
  void Update();

  FrameLoop const& m_Frames;
  Host const& m_Host;
  double m_Start;
  double m_LastFrame;
  Subscription m_Frame;
};

// For the test devices, which show exactly what is set here.
class TestSettings : public SimulationSettings {
 public:
  explicit TestSettings(FrameLoop& frames);

  std::atomic<double> SPsdX = 0, SPsdY = 0, SInclinometer = 0, SBatteryPercentage = 100, STemperature = 27.6;
  std::atomic<double> MPsdX = 0, MPsdY = 0, MInclinometer = 0, MBatteryPercentage = 100, MTemperature = 27.6;
  std::atomic<double> PSD0Y = 0, PSD1Y = 0, PSD2Y = 0;  // of the belt device

  std::atomic<bool> MFollowsS = true;  // the M device shows what the S device shows
  std::atomic<bool> AutoHit = false;   // the laser hits while both devices are at nearly the same angle
  std::atomic<double> RPM = 0;         // the M device turns

  std::vector<SimulationValue> Values();

 private:
  void Update();

  FrameLoop const& m_Frames;
  double const m_Start;
  Subscription m_Frame;
};

}  // namespace Kavrel::Orvo
