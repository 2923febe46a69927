#include "devices/demo/DemoSettings.h"

#include <cmath>
#include <numbers>

namespace Kavrel::Orvo {
namespace {

constexpr float RestingAcceleration = 0.1f;  // below this, the display unit counts as level
constexpr float TurnRate = 70;               // degrees per second, times the acceleration

}  // namespace

std::vector<SimulationValue> SimulationSettings::CommonValues() {
  return {{"Hit", &Hit},
          {"SimulateValues", &SimulateValues},
          {"FailControl", &FailControl},
          {"TemperatureWarning", &TemperatureWarning},
          {"ShakeWarning", &ShakeWarning},
          {"IsCharging", &IsCharging},
          {"IsHorizontal", &IsHorizontal},
          {"IsVertical", &IsVertical},
          {"BatteryPercentage", &BatteryPercentage},
          {"TiltX", &TiltX},
          {"TiltY", &TiltY},
          {"TiltZ", &TiltZ},
          {"InclinometerZX", &InclinometerZX},
          {"InclinometerZY", &InclinometerZY},
          {"InclinometerXY", &InclinometerXY}};
}

DemoSettings::DemoSettings(FrameLoop& frames, Host const& host)
    : m_Frames(frames), m_Host(host), m_Start(frames.Time()), m_LastFrame(m_Start) {
  SimulateValues = true;
  m_Frame = frames.Frame.Subscribe([this] { Update(); });
}

std::vector<SimulationValue> DemoSettings::Values() {
  auto values = CommonValues();
  values.insert(values.end(), {{"Hold", &Hold},
                               {"TakeVibValue", &TakeVibValue},
                               {"OutOfReach", &OutOfReach},
                               {"ConnectTime", &ConnectTime},
                               {"Temperature", &Temperature},
                               {"XOffset", &XOffset},
                               {"YOffset", &YOffset},
                               {"SInclinometerOffset", &SInclinometerOffset},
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
  auto values = CommonValues();
  values.insert(values.end(), {{"MFollowsS", &MFollowsS},
                               {"AutoHit", &AutoHit},
                               {"RPM", &RPM},
                               {"SPsdX", &SPsdX},
                               {"SPsdY", &SPsdY},
                               {"SInclinometer", &SInclinometer},
                               {"SBatteryPercentage", &SBatteryPercentage},
                               {"STemperature", &STemperature},
                               {"MPsdX", &MPsdX},
                               {"MPsdY", &MPsdY},
                               {"MInclinometer", &MInclinometer},
                               {"MBatteryPercentage", &MBatteryPercentage},
                               {"MTemperature", &MTemperature},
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
