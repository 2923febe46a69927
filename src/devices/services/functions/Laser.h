#pragma once

#include "devices/services/functions/Function.h"
#include "devices/services/properties/ActionProperties.h"

namespace Kavrel::Orvo {

// The beam of a laser transmitter: a point or a line.
class Laser : public FunctionOf<DeviceFunction::Laser> {
 public:
  struct Property {
    enum : std::uint8_t { State = 1, Point = 2, Line = 3 };
  };

  using FunctionOf::FunctionOf;

  SetStepActionProperty State{*this, Property::State};
  SetStartActionProperty Point{*this, Property::Point};
  SetStartActionProperty Line{*this, Property::Line};

  LaserType Type() const { return Point.Enabled() ? LaserType::PointDualAxis : LaserType::Line; }
  bool IsOn() const { return Beam().Start() == RunStatus::On; }
  ActionPropertyResult On() { return Beam().Activate(); }
  ActionPropertyResult Off() { return Beam().Deactivate(); }

 private:
  SetStartActionProperty const& Beam() const { return Point.Enabled() ? Point : Line; }
  SetStartActionProperty& Beam() { return Point.Enabled() ? Point : Line; }
};

}  // namespace Kavrel::Orvo
