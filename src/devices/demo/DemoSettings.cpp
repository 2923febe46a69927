#include "devices/demo/DemoSettings.h"

#include <cmath>

namespace Kavrel::Orvo {
namespace {

constexpr float RestingAcceleration = 0.1f;  // the display unit lies level enough
constexpr float TurnRate = 70;               // ° a second for each unit of acceleration

}  // namespace

DemoSettings::DemoSettings(FrameLoop& frames, Host const& host)
    : m_Frames(frames), m_Host(host), m_Start(frames.Time()), m_LastFrame(m_Start) {
  SimulateValues = true;
  m_Frame = frames.Frame.Subscribe([this] { Update(); });
}

void DemoSettings::Update() {
  double const now = m_Frames.Time();
  auto const duration = static_cast<float>(now - std::exchange(m_LastFrame, now));
  Time = static_cast<float>(now - m_Start);
  auto const acceleration = m_Host.AccelerationX().value_or(0);
  if (std::abs(acceleration) > RestingAcceleration) InclinometerBaseValue += acceleration * TurnRate * duration;
}

TestSettings::TestSettings(FrameLoop& frames) : m_Frames(frames), m_Start(frames.Time()) {
  m_Frame = frames.Frame.Subscribe([this] { Update(); });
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
