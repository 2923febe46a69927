#include "devices/demo/DemoSettings.h"

#include <cmath>
#include <numbers>

namespace Kavrel::Orvo {
namespace {

constexpr float RestingAcceleration = 0.1f;  // below this, the display unit counts as level
constexpr float TurnRate = 70;               // degrees per second, times the acceleration

}  // namespace

std::vector<SimulationValue> SimulationSettings::CommonValues(double minAngle, double maxAngle) {
  return {{"Hit", &Hit},
          {"SimulateValues", &SimulateValues},
          {"FailControl", &FailControl},
          {"TemperatureWarning", &TemperatureWarning},
          {"ShakeWarning", &ShakeWarning},
          {"IsCharging", &IsCharging},
          {"IsHorizontal", &IsHorizontal},
          {"IsVertical", &IsVertical},
          {"BatteryPercentage", &BatteryPercentage, 0, 100},
          {"TiltX", &TiltX, -0.02, 0.02},
          {"TiltY", &TiltY, -0.02, 0.02},
          {"TiltZ", &TiltZ, -0.02, 0.02},
          {"InclinometerZX", &InclinometerZX, minAngle, maxAngle},
          {"InclinometerZY", &InclinometerZY, minAngle, maxAngle},
          {"InclinometerXY", &InclinometerXY, minAngle, maxAngle}};
}

DemoSettings::DemoSettings(FrameLoop& frames, Host const& host)
    : m_Frames(frames), m_Host(host), m_Start(frames.Time()), m_LastFrame(m_Start) {
  SimulateValues = true;
  m_Frame = frames.Frame.Subscribe([this] { Update(); });
}

std::vector<SimulationValue> DemoSettings::Values() {
  auto values = CommonValues(-180, 180);
  values.insert(values.end(), {{"Hold", &Hold},
                               {"TakeVibValue", &TakeVibValue},
                               {"OutOfReach", &OutOfReach},
                               {"ConnectTime", &ConnectTime},
                               {"Temperature", &Temperature},
                               {"XOffset", &XOffset},
                               {"YOffset", &YOffset},
                               {"SInclinometerOffset", &SInclinometerOffset, -360, 360},
                               {"InclinometerBaseValue", &InclinometerBaseValue}});
  return values;
}

void DemoSettings::SetSlopes(double x, double y) {
  TiltX = x;
  TiltY = y;
  InclinometerZX = x * 180 / std::numbers::pi;
  InclinometerZY = y * 180 / std::numbers::pi;
}

void DemoSettings::Update() {
  double const now = m_Frames.Time();
  auto const duration = static_cast<float>(now - std::exchange(m_LastFrame, now));
  if (Hold) m_Start += duration;
  Time = static_cast<float>(now - m_Start);
  auto const acceleration = m_Host.AccelerationX().value_or(0);
  if (std::abs(acceleration) > RestingAcceleration) InclinometerBaseValue += acceleration * TurnRate * duration;
}

TestSettings::TestSettings(FrameLoop& frames) : m_Frames(frames), m_Start(frames.Time()) {
  m_Frame = frames.Frame.Subscribe([this] { Update(); });
}

std::vector<SimulationValue> TestSettings::Values() {
  auto values = CommonValues(0, 360);
  values.insert(values.end(), {{"MFollowsS", &MFollowsS},
                               {"AutoHit", &AutoHit},
                               {"RPM", &RPM, 0, 5},
                               {"SPsdX", &SPsdX, -10, 10},
                               {"SPsdY", &SPsdY, -10, 10},
                               {"SInclinometer", &SInclinometer, -180, 180},
                               {"SBatteryPercentage", &SBatteryPercentage, 0, 100},
                               {"STemperature", &STemperature, 0, 100},
                               {"MPsdX", &MPsdX, -10, 10},
                               {"MPsdY", &MPsdY, -10, 10},
                               {"MInclinometer", &MInclinometer, -180, 180},
                               {"MBatteryPercentage", &MBatteryPercentage, 0, 100},
                               {"MTemperature", &MTemperature, 0, 100},
                               {"PSD0Y", &PSD0Y},
                               {"PSD1Y", &PSD1Y},
                               {"PSD2Y", &PSD2Y}});
  return values;
}

void TestSettings::Update() {
  if (RPM != 0) MInclinometer = std::fmod(RPM * (m_Frames.Time() - m_Start) * 6, 360);
  if (AutoHit) Hit = std::abs(static_cast<float>(SInclinometer) - static_cast<float>(MInclinometer)) < 5;
  if (MFollowsS) {
    MInclinometer = SInclinometer.load();
    MPsdX = SPsdX.load();
    MPsdY = SPsdY.load();
    MBatteryPercentage = SBatteryPercentage.load();
  }
  Temperature = MTemperature.load();
}

}  // namespace Kavrel::Orvo
