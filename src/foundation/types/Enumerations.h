#pragma once

#include <QObject>

// Enumerations that every room shares or that stored files hold; their numbers never change. They stand together
// because a namespace can describe its enumerations to Qt (and so to views) in one header only.
namespace Kavrel::Orvo {
Q_NAMESPACE

// The program of a session and of a measurement file.
enum class ProgramType {
  Shaft,
  Vertical,
  Values,
  Vib,
  Softfoot,
  Bluetooth,
  Service,
  Pulvo,
  Train,
  Tremora,
  Twist,
  DetachedCardan,
  BasicFlatness,
  MainMenu,
  CalibrationTools,
  Straightness,
  BoreCenter,
};
Q_ENUM_NS(ProgramType)

// What a value measures. Values are held in the system unit of their quantity: mm, mm/s, g, radian, °C, Hz, s.
enum class Quantity { Length, Velocity, Acceleration, Angle, Temperature, Frequency, Time, Number, Unknown };
Q_ENUM_NS(Quantity)

// The magnitude or use of a value; with the quantity it decides unit and resolution. One-axis angles of the class
// Degree1D are the exception among angles: they are held in degrees.
enum class Classification { Degree2D, Degree1D, Precision, Small, Medium, Large, Default, Unknown };
Q_ENUM_NS(Classification)

enum class UnitSystem { Metric, Imperial };
Q_ENUM_NS(UnitSystem)

enum class AngleSystem { Small = 1, Medium, Large, ArcSecond, Degree };
Q_ENUM_NS(AngleSystem)

enum class TemperatureSystem { Celsius, Fahrenheit, Kelvin };
Q_ENUM_NS(TemperatureSystem)

// The resolution presets that the user chooses from.
enum class PredefinedResolutions { Default, High, Highest, Ultra };
Q_ENUM_NS(PredefinedResolutions)

// How a live reading renews the result of a shaft measurement; the wide forms reckon like the narrow ones.
enum class OffsetAngleLiveMethod {
  VLiveNarrow,                // vertical components, detectors near 12 or 6 o'clock
  HLiveNarrow,                // horizontal components, detectors near 9 or 3 o'clock
  VandHLive,                  // all components, from both axes of two-axis detectors
  OffsetAndAngleTrivialLive,  // the readings are positions themselves; never kept as an adjustment
  VerticalShim,               // the readings are positions themselves
  VLiveWide,
  HLiveWide,
  None,
};
Q_ENUM_NS(OffsetAngleLiveMethod)

}  // namespace Kavrel::Orvo
