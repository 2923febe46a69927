#pragma once

#include "devices/services/functions/Function.h"
#include "devices/services/properties/ValueProperties.h"

namespace Kavrel::Orvo {

// The device's angles to the vertical, in degrees.
class Inclinometer : public FunctionOf<DeviceFunction::Inclinometer> {
 public:
  struct Property {
    enum : std::uint8_t { State = 1, IncXY = 2, IncZY = 3, IncZX = 4 };
  };

  using FunctionOf::FunctionOf;

  IntValueProperty State{*this, Property::State};
  SensorProperty IncXY{*this, Property::IncXY};
  SensorProperty IncZY{*this, Property::IncZY};
  SensorProperty IncZX{*this, Property::IncZX};
};

// Fine angles of a laser or a level, as slopes.
class Tilt : public FunctionOf<DeviceFunction::Tilt> {
 public:
  struct Property {
    enum : std::uint8_t { State = 1, TiltX = 2, TiltY = 3, TiltZ = 4, Temperature = 5 };
  };

  using FunctionOf::FunctionOf;

  IntValueProperty State{*this, Property::State};
  SensorProperty X{*this, Property::TiltX};
  SensorProperty Y{*this, Property::TiltY};
  SensorProperty Z{*this, Property::TiltZ};
  DoubleValueProperty Temperature{*this, Property::Temperature};
};

}  // namespace Kavrel::Orvo
