#include "devices/services/filters/DeviceData.h"

#include "devices/bus/messages/PropertyNames.h"

namespace Kavrel::Orvo {

PsdDeviceData::PsdDeviceData(FilterPurpose purpose, UnitType type, int filterLevel, LaserType laserType)
    : FilterGroup(filterLevel) {
  if (type > UnitType::D) throw std::invalid_argument("The type argument must be S, M or D for this class.");
  if (laserType != LaserType::Line && laserType != LaserType::PointDualAxis &&
      laserType != LaserType::PointSingleAxis) {
    throw std::invalid_argument("Unsupported laser type: " + PropertyValue(laserType).ToString().toStdString());
  }

  if (purpose == FilterPurpose::Measurement || purpose == FilterPurpose::View) {
    // When one axis has jumped, the device has moved: all its values start again.
    auto const restart = [this] { ResetFilter(); };
    if (laserType == LaserType::PointDualAxis) {
      m_JumpsX = AddFilter(Property::Psd0X, FilteredChannel::PSD, purpose).ThresholdExceeded.Subscribe(restart);
    }
    m_JumpsY = AddFilter(Property::Psd0Y, FilteredChannel::PSD, purpose).ThresholdExceeded.Subscribe(restart);
    AddFilter(Property::IncXY, FilteredChannel::Inclinometer, purpose);
  }
  if (purpose != FilterPurpose::Raw) {
    SetTransform(Property::Psd0X, NegateTransform);
    SetTransform(Property::Psd0Y, NegateTransform);
    SetTransform(Property::IncXY,
                 type == UnitType::S ? Angle_0_360_to_180_Mirrored_Transform : Angle_0_360_to_180_Transform);
  }
  Bind(Property::Psd0X, m_Psd0X, "Psd0X");
  Bind(Property::Psd0Y, m_Psd0Y, "Psd0Y");
  Bind(Property::IncXY, m_InclinometerXY, "InclinometerXY");
}

PulvoDeviceData::PulvoDeviceData() : FilterGroup(0) {
  Bind(Property::Psd0Y, m_Psd0Y, "Psd0Y");
  Bind(Property::Psd1Y, m_Psd1Y, "Psd1Y");
  Bind(Property::Psd2Y, m_Psd2Y, "Psd2Y");
  Bind(Property::IncXY, m_InclinometerXY, "InclinometerXY");
}

LevelData::LevelData() : FilterGroup(0) {
  Bind(Property::TiltX, m_TiltX, "TiltX");
  Bind(Property::IncXY, m_InclinometerXY, "InclinometerXY");
  Bind(Property::IncZY, m_InclinometerZY, "InclinometerZY");
  Bind(Property::IncZX, m_InclinometerZX, "InclinometerZX");
}

LaserEmitterData::LaserEmitterData() : FilterGroup(0) { Bind(Property::Psd0Y, m_Position, "Position"); }

VibDeviceData::VibDeviceData() : FilterGroup(0) {
  Bind(Property::VibrometerAcceleration, m_Acceleration, "Acceleration");
  Bind(Property::VibrometerVelocity, m_Velocity, "Velocity");
  Bind(Property::Vibrometer1x, m_OneX, "OneX");
  Bind(Property::Vibrometer2x, m_TwoX, "TwoX");
  Bind(Property::Vibrometer3x, m_ThreeX, "ThreeX");
  Bind(Property::VibrometerRpm, m_RPM, "RPM");
  Bind(Property::VibrometerBdu, m_BDU, "BDU");
}

}  // namespace Kavrel::Orvo
