/*
 * Builds the tables of functions, properties and limits for the two concrete devices, a level and
 * a laser, and passes them to SimulatedFunctionDevice together with identity, tilt amplitude and
 * first view. The base keeps its table unchanged and looks properties up there before it reports
 * angles and most settings. What a table leaves out therefore stays out of those reports, even
 * though the base holds a value for it.
 */
#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/demo/SimulatedFunctionDevice.h"
#include "devices/services/functions/Battery.h"
#include "devices/services/functions/Inclinometer.h"
#include "devices/services/functions/Laser.h"
#include "devices/services/functions/Node.h"
#include "devices/services/functions/Operation.h"
#include "devices/services/functions/View.h"

namespace Kavrel::Orvo {
namespace {

// T is deduced from both limits, so they must have one type, and that type goes into the update: 0
// and 3 give integers, -0.02 and 0.02 give doubles.
template <class T>
PropertyUpdate Limits(std::uint8_t propertyId, T min, T max) {
  return {propertyId, {{Setting::Min, min}, {Setting::Max, max}}};
}

template <class T>
QByteArray Bytes(std::initializer_list<T> values) {
  QByteArray bytes;
  // One byte per value, so {3, 4, 5} gives three bytes; a value that does not fit in a byte would
  // lose its upper bits.
  for (T const value : values) bytes.append(static_cast<char>(value));
  return bytes;
}

// The announced functions are passed apart from the entries that follow the node, so a function
// added to a configuration belongs in both places.
FunctionPropertyUpdate NodeWith(std::int32_t serial, std::initializer_list<DeviceFunction> functions) {
  using P = Node::Property;
  return {Node::Id,
          {{P::Functions, {{Setting::List, Bytes(functions)}}},
           {P::NodeName, {{Setting::Name, "Demo"}}},
           {P::SerialNumber, {{Setting::Name, serial}}},
           {P::ProductionDate, {{Setting::Name, "2045"}}},
           {P::CalibrationDate, {{Setting::Name, "2045"}}},
           Limits(P::State, 0, 3)}};
}

FunctionPropertyUpdate AllAngles() {
  using P = Inclinometer::Property;
  return {Inclinometer::Id,
          {Limits(P::IncZY, -180.0, 180.0), Limits(P::IncZX, -180.0, 180.0), Limits(P::IncXY, -180.0, 180.0)}};
}

FunctionPropertyUpdate Charge() { return {Battery::Id, {Limits(Battery::Property::StateOfCharge, 0, 10)}}; }

std::vector<FunctionPropertyUpdate> LevelConfiguration(std::int32_t serial) {
  using enum DeviceFunction;
  // TiltX is the only tilt axis here, and its limit equals the amplitude of 0.02 that the
  // constructor passes, so the oscillation alone stays within it.
  return {NodeWith(serial, {Node, Tilt, Inclinometer, Operation, Battery, View}),
          {Tilt, {Limits(Orvo::Tilt::Property::TiltX, -0.02, 0.02)}},
          AllAngles(),
          {Operation,
           {Limits(Orvo::Operation::Property::ZeroState, 0, 1), Limits(Orvo::Operation::Property::Filter, 0, 2)}},
          {View, {Limits(Orvo::View::Property::Resolution, 0, 7), Limits(Orvo::View::Property::Unit, 0, 7)}},
          Charge()};
}

std::vector<FunctionPropertyUpdate> LaserConfiguration(std::int32_t serial) {
  using enum DeviceFunction;
  using O = Orvo::Operation::Property;
  using T = Orvo::Tilt::Property;
  using V = Orvo::View::Property;
  auto node = NodeWith(serial, {Node, Tilt, Inclinometer, Operation, Battery, View, Laser});
  node.Properties.push_back(Limits(Orvo::Node::Property::Orientation, std::int8_t{0}, std::int8_t{3}));
  auto views = Limits(V::ViewId, 0, 20);
  // The views that can be chosen go next to the limits in the same property.
  views.Parameters.Set(Setting::List, Bytes({3, 4, 5, 6, 7, 8, 9}));
  return {
      std::move(node),
      {Tilt, {Limits(T::TiltX, -0.01, 0.01), Limits(T::TiltY, -0.01, 0.01), Limits(T::TiltZ, -0.01, 0.01)}},
      AllAngles(),
      {Operation, {Limits(O::Filter, 0, 2), Limits(O::XAxis, 0, 1), Limits(O::YAxis, 0, 1), Limits(O::ZAxis, 0, 1)}},
      {View, {Limits(V::Resolution, 0, 7), Limits(V::Unit, 0, 7), std::move(views)}},
      {Laser, {Limits(Orvo::Laser::Property::Point, 0, 2)}},
      Charge()};
}

}  // namespace

SimulatedLevel::SimulatedLevel(std::int32_t serial, SimulationSettings& settings, bool isTest)
    : SimulatedFunctionDevice({serial, UnitType::Level, LaserType::Unknown, DetectorTypes::OrvoNuv, isTest}, settings,
                              0.02, 0, LevelConfiguration(serial)) {}

SimulatedLaser::SimulatedLaser(std::int32_t serial, SimulationSettings& settings, bool isTest)
    : SimulatedFunctionDevice({serial, UnitType::Laser, LaserType::Unknown, DetectorTypes::OrvoLim, isTest}, settings,
                              0.01, static_cast<std::uint8_t>(DeviceView::LaserTilt), LaserConfiguration(serial)) {}

}  // namespace Kavrel::Orvo
