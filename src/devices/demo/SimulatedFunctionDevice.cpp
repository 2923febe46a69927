/*
 * Simulates a device whose functions have numbered properties: measured values go out through
 * GetData, states through GetControl, and changes come in through WriteControl. Raw angles,
 * warnings and battery come from the shared SimulationSettings, to which the device keeps
 * references, so these must outlive it. Offsets, calibration times and display choices are kept in
 * the device itself. A write goes through Apply one property at a time and shows in the next
 * report. The configuration filters what is reported, but not what is written.
 */
#include "devices/demo/SimulatedFunctionDevice.h"

#include <numbers>

#include "devices/services/TimestampExtensions.h"
#include "devices/services/functions/Battery.h"
#include "devices/services/functions/Inclinometer.h"
#include "devices/services/functions/Laser.h"
#include "devices/services/functions/Node.h"
#include "devices/services/functions/Operation.h"
#include "devices/services/functions/View.h"

namespace Kavrel::Orvo {
namespace {

// Marks an axis without a calibration, at the start and after a reset; GetControl packs it like a
// real date.
QDateTime const NeverCalibrated(QDate(1, 1, 1), QTime(0, 0));

// The three axes in the order X, Y, Z, as each function numbers them.
constexpr std::array CalibrationIds{Operation::Property::XAxis, Operation::Property::YAxis, Operation::Property::ZAxis};

template <class T>
PropertyValue PackedDate(T const& time) {
  return TimestampExtensions::ToUIntDate(time.date());
}
template <class T>
PropertyValue PackedTime(T const& time) {
  return TimestampExtensions::ToUIntTime(time.time());
}

}  // namespace

// The entries of m_Tilt and m_Inclinometer stand in the axis order of CalibrationIds, because
// Calibrate uses one index for all of them. Each entry refers to its raw value in the settings, so
// a change there shows at the next read. The braces at the end are amplitude, phase, offset and
// omega; the empty ones keep IncXY from moving.
SimulatedFunctionDevice::SimulatedFunctionDevice(DeviceIdentity const& identity, SimulationSettings& settings,
                                                 double tiltAmplitude, std::uint8_t view,
                                                 std::vector<FunctionPropertyUpdate> configuration)
    : ISimulatedDevice(identity),
      m_Settings(settings),
      m_Configuration(std::move(configuration)),
      m_Tilt{{{Tilt::Property::TiltX, settings.TiltX, {tiltAmplitude, 0, 0, 8}},
              {Tilt::Property::TiltY, settings.TiltY, {tiltAmplitude, 0, 0, 16}},
              {Tilt::Property::TiltZ, settings.TiltZ, {tiltAmplitude, 0, 0, 32}}}},
      m_Inclinometer{{{Inclinometer::Property::IncZX, settings.InclinometerZX, {3, 0, 0, std::numbers::pi}},
                      {Inclinometer::Property::IncZY, settings.InclinometerZY, {0.2, 0, 0, std::numbers::pi}},
                      {Inclinometer::Property::IncXY, settings.InclinometerXY, {}}}},
      m_EnabledWarnings(Node::ShakeWarning | Node::TemperatureWarning),
      m_ViewId(view) {
  m_CalibrationTimes.fill(NeverCalibrated);
}

// The index offset is subtracted and the zero offset added: a raw 1.5 without movement, with an
// index offset of 0.5 and a zero offset of -1, gives 0. Time is divided by 50, so an omega of pi
// repeats after Time has grown by 100.
double SimulatedFunctionDevice::Value(Angle const& angle) const {
  double const movement = m_Settings.SimulateValues ? angle.Movement.At(m_Settings.Time / 50) : 0;
  return angle.Raw + movement - angle.IndexOffset + angle.ZeroOffset;
}

std::vector<FunctionDataUpdate> SimulatedFunctionDevice::GetData() const {
  auto const measured = [this](DeviceFunction function, Angles const& angles) {
    FunctionDataUpdate data{function, {}};
    for (auto const& angle : angles) {
      // A level has just TiltX in its table, so its TiltY and TiltZ are skipped here, while its
      // three inclinometer angles pass.
      if (IsConfigured(function, angle.PropertyId)) data.Values.Set(angle.PropertyId, Value(angle));
    }
    return data;
  };
  auto tilt = measured(Tilt::Id, m_Tilt);
  // The temperature travels with the tilt function and, like the battery charge below, is reported
  // without a look at the configuration.
  tilt.Values.Set(Tilt::Property::Temperature, Temperature());
  return {std::move(tilt),
          measured(Inclinometer::Id, m_Inclinometer),
          {Battery::Id, {{Battery::Property::StateOfCharge, BatteryPercentage()}}}};
}

std::vector<FunctionPropertyUpdate> SimulatedFunctionDevice::GetControl() const {
  auto const offsets = [](DeviceFunction function, Angles const& angles) {
    FunctionPropertyUpdate control{function, {}};
    for (auto const& angle : angles) {
      control.Properties.push_back(
          {angle.PropertyId, {{Action::IndexOffset, angle.IndexOffset}, {Action::ZeroOffset, angle.ZeroOffset}}});
    }
    return control;
  };
  FunctionPropertyUpdate operation{
      Operation::Id,
      {{Operation::Property::Filter, {{Action::Step, m_Filter}}},
       {Operation::Property::ZeroState, {{Action::Status, static_cast<std::uint8_t>(m_IsZeroed)}}}}};
  // An axis reports step 0 whether or not it is calibrated; its date and time tell the difference.
  for (int axis = 0; axis < AxisCount; ++axis) {
    auto const& time = m_CalibrationTimes[axis];
    operation.Properties.push_back(
        {CalibrationIds[axis],
         {{Action::Step, 0}, {Action::Date, PackedDate(time)}, {Action::Time, PackedTime(time)}}});
  }
  FunctionPropertyUpdate const view{View::Id,
                                    {{View::Property::Unit, {{Action::Step, m_Unit}}},
                                     {View::Property::Resolution, {{Action::Step, m_Resolution}}},
                                     {View::Property::ViewId, {{Action::Step, m_ViewId}}}}};
  // The beam is reported as On or Off, whereas Apply expects Start to switch it on.
  auto const beam = static_cast<std::int8_t>(m_IsLaserActive ? RunStatus::On : RunStatus::Off);
  FunctionPropertyUpdate const laser{Laser::Id, {{Laser::Property::Point, {{Action::Start, beam}}}}};

  // Taken once, so that date and time belong to the same moment even around midnight.
  auto const now = QDateTime::currentDateTime();
  // Node and battery states go out unfiltered; the other functions have to pass the loop below.
  std::vector<FunctionPropertyUpdate> control{
      {Node::Id,
       {{Node::Property::State, {{Action::Status, Warnings()}, {Action::Request, m_EnabledWarnings}}},
        {Node::Property::Orientation, {{Action::Direction, Direction()}}},
        {Node::Property::Date, {{Action::Date, PackedDate(now)}}},
        {Node::Property::Time, {{Action::Time, PackedTime(now)}}}}},
      {Battery::Id,
       {{Battery::Property::State,
         {{Action::Status, static_cast<std::int32_t>(m_Settings.IsCharging ? Battery::Charging : Battery::Ok)}}}}}};
  // The loop variable is a copy on purpose: the elements of an initializer list are const, and the
  // properties have to be erased and moved.
  for (auto function : {offsets(Tilt::Id, m_Tilt), offsets(Inclinometer::Id, m_Inclinometer), operation, view, laser}) {
    std::erase_if(function.Properties, [&](PropertyUpdate const& property) {
      return !IsConfigured(function.FunctionIdentifier, property.PropertyId);
    });
    // A function with nothing left is dropped as a whole. A level has no Laser entry, so its Point
    // is erased and no laser function is sent.
    if (!function.Properties.empty()) control.push_back(std::move(function));
  }
  return control;
}

std::vector<FunctionPropertyUpdate> SimulatedFunctionDevice::WriteControl(
    std::vector<FunctionPropertyUpdate> const& updates) {
  bool const isAccepted = !m_Settings.FailControl;
  if (isAccepted) {
    // The updates are applied in this order, not in that of the message. Operation comes before
    // the angles, so when one message resets a calibration and also brings a new index offset, the
    // reset clears the old offset first and the new one remains.
    for (auto const function : {Node::Id, Operation::Id, View::Id, Tilt::Id, Inclinometer::Id, Laser::Id}) {
      auto const update = std::ranges::find(updates, function, &FunctionPropertyUpdate::FunctionIdentifier);
      if (update == updates.end()) continue;
      for (auto const& property : update->Properties) Apply(function, property);
    }
  }
  auto answer = updates;
  for (auto& function : answer) {
    for (auto& [id, parameters, announced] : function.Properties) {
      // The loop walks over a copy, since Set changes the parameters themselves. Each value is
      // replaced by 1, or by 0 when FailControl is set; the answer does not depend on what Apply
      // did with it.
      for (auto const& [parameterId, value] : PropertyMap(parameters)) {
        parameters.Set(parameterId, static_cast<std::int32_t>(isAccepted));
      }
    }
  }
  return answer;
}

void SimulatedFunctionDevice::Apply(DeviceFunction function, PropertyUpdate const& property) {
  auto const id = property.PropertyId;
  // An absent parameter gives nullopt, which keeps it apart from a 0 that was really sent.
  auto const number = [&](std::uint8_t parameter) -> std::optional<std::int32_t> {
    auto const* const value = property.Parameters.Get(parameter);
    return value ? std::optional(value->UnboxInt()) : std::nullopt;
  };
  auto const step = number(Action::Step);

  if (function == Node::Id && id == Node::Property::State) {
    // The status bits acknowledge warnings: a set bit clears that warning in the shared settings,
    // and a message without a status clears none.
    auto const seen = number(Action::Status).value_or(0);
    if (seen & Node::ShakeWarning) m_Settings.ShakeWarning = false;
    if (seen & Node::TemperatureWarning) m_Settings.TemperatureWarning = false;
    // Without a request the enabled warnings stay as they are; bits other than these two are
    // masked out.
    m_EnabledWarnings =
        number(Action::Request).value_or(m_EnabledWarnings) & (Node::ShakeWarning | Node::TemperatureWarning);
  } else if (function == Operation::Id && step) {
    // A step of 1 zeroes, and any other step releases.
    if (id == Operation::Property::ZeroState) Zero(*step == 1);
    if (id == Operation::Property::Filter) m_Filter = static_cast<std::uint8_t>(*step);
    auto const axis = std::ranges::find(CalibrationIds, id);
    // The position in CalibrationIds is the axis index, so YAxis gives 1.
    if (axis != CalibrationIds.end()) Calibrate(static_cast<int>(axis - CalibrationIds.begin()), *step == 1);
  } else if (function == View::Id && step) {
    auto const shown = static_cast<std::uint8_t>(*step);
    if (id == View::Property::Unit) m_Unit = shown;
    if (id == View::Property::Resolution) m_Resolution = shown;
    if (id == View::Property::ViewId) m_ViewId = shown;
  } else if (function == Tilt::Id || function == Inclinometer::Id) {
    auto& angles = function == Tilt::Id ? m_Tilt : m_Inclinometer;
    auto const angle = std::ranges::find(angles, id, &Angle::PropertyId);
    auto const* const offset = property.Parameters.Get(Action::IndexOffset);
    // The new offset replaces the old one. An unknown axis or an update without an index offset
    // changes nothing.
    if (angle != angles.end() && offset) angle->IndexOffset = offset->UnboxDouble();
  } else if (function == Laser::Id && id == Laser::Property::Point) {
    if (auto const start = number(Action::Start)) m_IsLaserActive = *start == static_cast<int>(RunStatus::Start);
  }
}

// Covers the angles of both functions, also those the configuration leaves out, and does not touch
// their index offsets. Releasing sets the zero offsets back to 0.
void SimulatedFunctionDevice::Zero(bool isZeroed) {
  m_IsZeroed = isZeroed;
  for (auto* angles : {&m_Tilt, &m_Inclinometer}) {
    for (auto& angle : *angles) angle.ZeroOffset = isZeroed ? -Value(angle) : 0;
  }
}

// Calibrating records just the time, as the offset itself arrives in an update of the tilt or
// inclinometer function. Resetting also clears the offset in both functions: axis 1 clears those
// of TiltY and IncZY.
void SimulatedFunctionDevice::Calibrate(int axis, bool isCalibrated) {
  m_CalibrationTimes[axis] = isCalibrated ? QDateTime::currentDateTime() : NeverCalibrated;
  if (!isCalibrated) m_Tilt[axis].IndexOffset = m_Inclinometer[axis].IndexOffset = 0;
}

bool SimulatedFunctionDevice::IsConfigured(DeviceFunction function, std::uint8_t propertyId) const {
  auto const configured = std::ranges::find(m_Configuration, function, &FunctionPropertyUpdate::FunctionIdentifier);
  // The function has to be found before its properties are searched, as the end iterator must not
  // be dereferenced; an unknown function gives false.
  return configured != m_Configuration.end() &&
         std::ranges::find(configured->Properties, propertyId, &PropertyUpdate::PropertyId) !=
             configured->Properties.end();
}

std::int32_t SimulatedFunctionDevice::Warnings() const {
  std::int32_t const warnings = (m_Settings.ShakeWarning ? Node::ShakeWarning : 0) |
                                (m_Settings.TemperatureWarning ? Node::TemperatureWarning : 0);
  // A warning that is active but not enabled stays in the settings and shows once it is enabled.
  return warnings & m_EnabledWarnings;
}

std::int32_t SimulatedFunctionDevice::Direction() const {
  // Horizontal wins if both are set.
  auto const direction = m_Settings.IsHorizontal ? DeviceDirection::Horizontal
                         : m_Settings.IsVertical ? DeviceDirection::Vertical
                                                 : DeviceDirection::Unknown;
  return static_cast<std::int32_t>(direction);
}

}  // namespace Kavrel::Orvo
