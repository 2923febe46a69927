#pragma once

#include "devices/services/functions/Function.h"
#include "devices/services/properties/ActionProperties.h"
#include "foundation/types/Enumerations.h"

namespace Kavrel::Orvo {

// What the device's own display shows.
class View : public FunctionOf<DeviceFunction::View> {
 public:
  struct Property {
    enum : std::uint8_t { State = 1, Device = 2, ViewId = 3, Scale = 4, Value = 5, Unit = 6, Resolution = 7 };
  };

  using FunctionOf::FunctionOf;

  StepValueActionProperty<DeviceView> ViewId{*this, Property::ViewId};
  StepValueActionProperty<DeviceUnit> Unit{*this, Property::Unit};
  StepValueActionProperty<DeviceResolution> Resolution{*this, Property::Resolution};

  // Set the unit or resolution of the device that is nearest to the user's choice.
  ActionPropertyResult SetUnit(AngleSystem angle, UnitSystem unitSystem);
  ActionPropertyResult SetResolution(PredefinedResolutions resolution);
};

}  // namespace Kavrel::Orvo
