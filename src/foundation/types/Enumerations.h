#pragma once

#include <QObject>

// Enumerations that all modules share or that stored files hold, by name or number: neither ever changes. In one file,
// because a namespace can describe its enumerations to Qt (and so to views) in one header only.
namespace Kavrel::Orvo {
Q_NAMESPACE
// Views write Enum.Quantity.Length; the names alone are not unique.
Q_CLASSINFO("RegisterEnumClassesUnscoped", "false")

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

// How a live reading updates the result of a shaft measurement; the wide forms are calculated like the narrow ones.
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

// What a shaft alignment is done on: a horizontal or flange-mounted machine, a train of three or more, or two machines
// with a long shaft between them.
enum class ShaftAppMode { Horizontal, Vertical, Train, DetachedCardan };
Q_ENUM_NS(ShaftAppMode)

// The directions that a result shows: vertical, horizontal or both.
enum class ViewMode { V, H, VH };
Q_ENUM_NS(ViewMode)

// How the result page of a shaft alignment shows the result.
enum class ResultViewTypes { Graph, Machine, Coupling, Train, LockedFeet };
Q_ENUM_NS(ResultViewTypes)

// How a coupling is measured.
enum class MeasurementMethod { NineTwelveThree, Swaylo, MultiPoint, Sweep, UncoupledSweep, Manual };
Q_ENUM_NS(MeasurementMethod)

// The order of files in the file manager.
enum class SortOption { Undefined, DateAsc, DateDesc, NameAsc, NameDesc, TypeAsc, TypeDesc };
Q_ENUM_NS(SortOption)

// The kinds of machines and couplings in a shaft setup.
enum class TrainItemType {
  NoMachine,
  ElectricMotor,
  DieselMotor,
  Pump,
  ShortFlex,
  SpacerShaft,
  Compressor4Throw,
  Compressor6Throw,
  Compressor2Throw,
  GearChange,
  GenericMachine,
  SupportBearing,
  GasTurbine_v1,
  GasTurbine_v2,
  EmptyShaft,
  DetachedCardan,
  DetachedCardanFixture,
  WindGearbox,
  FlangeFan,
  Generator,
  GenericBox,
  GenericCylinder,
  BB1,
  BB2,
  BB3,
  BB4,
  BB5,
};
Q_ENUM_NS(TrainItemType)

}  // namespace Kavrel::Orvo
