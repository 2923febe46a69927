#include "devices/services/functions/View.h"

namespace Kavrel::Orvo {
namespace {

DeviceUnit UnitOf(AngleSystem angle, UnitSystem unitSystem) {
  switch (angle) {
    case AngleSystem::Small:
      return DeviceUnit::InchPerFoot;
    case AngleSystem::ArcSecond:
      return DeviceUnit::Arcsec;
    case AngleSystem::Degree:
      return DeviceUnit::Degrees;
    default:
      return unitSystem == UnitSystem::Metric ? DeviceUnit::MmPerM : DeviceUnit::MilsPerInch;
  }
}

DeviceResolution ResolutionOf(PredefinedResolutions resolution) {
  switch (resolution) {
    case PredefinedResolutions::Default:
      return DeviceResolution::Low;
    case PredefinedResolutions::High:
      return DeviceResolution::Medium;
    default:
      return DeviceResolution::High;
  }
}

}  // namespace

ActionPropertyResult View::SetUnit(AngleSystem angle, UnitSystem unitSystem) {
  return Unit.Enabled() ? Unit.Set(UnitOf(angle, unitSystem)) : ActionPropertyResult();
}

ActionPropertyResult View::SetResolution(PredefinedResolutions resolution) {
  return Resolution.Enabled() ? Resolution.Set(ResolutionOf(resolution)) : ActionPropertyResult();
}

}  // namespace Kavrel::Orvo
