#include "devices/demo/DemoDetectors.h"

#include "devices/bus/catalogue/DetectorTypes.h"

namespace Kavrel::Orvo {
namespace {

// Into [0, 360).
double SetToRange_0_360_deg(double angle) { return angle - 360 * std::floor(angle / 360); }

// Devices show different noise, each the same in every run.
std::uint32_t NoiseSeed(DeviceIdentity const& unit, std::uint32_t source) {
  return static_cast<std::uint32_t>(unit.SerialNumber) * 1000 + source;
}

// On a machine the devices are steady, so that a foot a metre away can read 0.00.
double NoiseShare(DemoSettings const& settings) { return settings.IsOnShafts ? 0.1 : 1; }

}  // namespace

DemoOrvoHol::DemoOrvoHol(DeviceIdentity const& identity, DemoSettings const& settings)
    : ISimulatedDetector(identity), m_Settings(settings) {
  RestartNoise();
  SetPsdNoiseStd(0.01);
  SetInclNoiseStd(0.1);
}

void DemoOrvoHol::RestartNoise() {
  m_NoisePSDX.Restart(NoiseSeed(Identity, 0));
  m_NoisePSDY.Restart(NoiseSeed(Identity, 1));
  m_NoiseInclXY.Restart(NoiseSeed(Identity, 2));
}

double DemoOrvoHol::PSDX(int) {
  if (!MeasuresX()) return NoValue;
  double const spot = Spot(m_Settings.SPsdX, m_Settings.MPsdX, PsdXVariation.At(m_Settings.Time / 50));
  double const value = m_NoisePSDX.CalcGaussianNoise() * NoiseShare(m_Settings) + spot + m_Settings.XOffset;
  return m_Settings.Hit && SeesLaser() ? value : NoValue;
}

double DemoOrvoHol::PSDY(int) {
  return NoisyPSDY(Spot(m_Settings.SPsdY, m_Settings.MPsdY, PsdYVariation.At(m_Settings.Time / 10)));
}

double DemoOrvoHol::Spot(double onShaftS, double onShaftM, double wandering) const {
  if (!m_Settings.IsOnShafts) return wandering;
  return Identity.Type == UnitType::S ? onShaftS : Identity.Type == UnitType::Pulvo ? wandering : onShaftM;
}

double DemoOrvoHol::NoisyPSDY(double position) {
  double const value = position + m_NoisePSDY.CalcGaussianNoise() * NoiseShare(m_Settings) + m_Settings.YOffset;
  return m_Settings.Hit && SeesLaser() ? value : NoValue;
}

double DemoOrvoHol::INXY() {
  double const base = m_Settings.InclinometerBaseValue;
  double const offset = Identity.Type == UnitType::S ? m_Settings.SInclinometerOffset.load() : 0;
  return SetToRange_0_360_deg(m_NoiseInclXY.CalcGaussianNoise() + (InclinometerPositiveDirection ? base : -base) +
                              offset);
}

DemoOrvoKat::DemoOrvoKat(std::int32_t serial, DemoSettings const& settings)
    : DemoOrvoHol({serial, UnitType::Pulvo, LaserType::Line, DetectorTypes::Orvo_Pulvo}, settings) {
  SetPsdNoiseStd(0);
  PsdYVariation = {1, 0, 0, 0.628};
}

double DemoOrvoKat::PSDY(int psd) {
  if (m_Settings.IsOnSheave) return NoisyPSDY(m_Settings.BeltPsdY.at(psd));
  float const time = std::fmod(m_Settings.Time, 30.0f);
  if (time <= 10) return NoisyPSDY(PsdYVariation.At(time));
  if (psd == 0) return NoisyPSDY(0);
  if (time <= 20) return NoisyPSDY(PsdYVariation.At(time - 10));
  double const position = PsdYVariation.At(time - 20);
  return NoisyPSDY(psd == 1 ? position : -position);
}

DemoOrvoMek::DemoOrvoMek(std::int32_t serial, DemoSettings& settings)
    : ISimulatedDevice({serial, UnitType::Vib, LaserType::Unknown, DetectorTypes::VibrometerUnit}),
      m_Settings(settings) {}

std::optional<PropertyValue> DemoOrvoMek::GetValue(QString const& name) {
  bool const isTold = m_Settings.TakeVibValue.exchange(false);
  if (std::exchange(m_TakeValue, false) || isTold) {
    m_Taketime = QDateTime::currentDateTimeUtc();
    m_Load = std::normal_distribution(1.0, 0.03)(m_Random);
  }
  if (m_Settings.IsOnRunningMachine) {
    if (auto const value = MachineValue(name)) return value;
  }

  auto const upTo = [this](double limit) { return std::uniform_real_distribution(0.0, limit)(m_Random); };
  if (name == Property::VibrometerRpm) return 25 + upTo(5);
  if (name == Property::Vibrometer1x || name == Property::Vibrometer2x || name == Property::Vibrometer3x)
    return upTo(3);
  if (name == Property::VibrometerAcceleration) return upTo(10);
  if (name == Property::VibrometerVelocity) return upTo(15);
  if (name == Property::VibrometerBdu) return std::uniform_int_distribution<std::int32_t>(0, 199)(m_Random);
  if (name == Property::VibrometerTimestamp) return m_Taketime;
  return std::nullopt;
}

std::optional<PropertyValue> DemoOrvoMek::MachineValue(QString const& name) const {
  // A little unbalance: most of the vibration comes once a turn.
  if (name == Property::VibrometerRpm) return 24.7 - 0.1 * (m_Load - 1);
  if (name == Property::Vibrometer1x) return 2.1 * m_Load;
  if (name == Property::Vibrometer2x) return 0.7 * m_Load;
  if (name == Property::Vibrometer3x) return 0.3 * m_Load;
  if (name == Property::VibrometerVelocity) return 2.3 * m_Load;
  if (name == Property::VibrometerAcceleration) return 0.42 * m_Load;
  if (name == Property::VibrometerBdu) return static_cast<std::int32_t>(std::lround(12 * m_Load));
  return std::nullopt;
}

std::optional<PropertyValue> DemoOrvoMek::SetValue(QString const& name, PropertyValue const& value) {
  if (name != Property::VibrometerTakeValue) return std::nullopt;
  m_TakeValue = value.UnboxBool();
  return value;
}

}  // namespace Kavrel::Orvo
