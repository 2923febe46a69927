#include "devices/services/functions/View.h"

namespace Kavrel::Orvo {
namespace {

DeviceUnit UnitOf(AngleSystem angle, UnitSystem unitSystem) {
  switch (angle) {
    case AngleSystem::Small:
      return DeviceUnit::InchPerFoot;
    case AngleSystem::Medium:
    case AngleSystem::Large:
      return unitSystem == UnitSystem::Metric ? DeviceUnit::MmPerM : DeviceUnit::MilsPerInch;
    case AngleSystem::ArcSecond:
      return DeviceUnit::Arcsec;
    case AngleSystem::Degree:
      return DeviceUnit::Degrees;
  }
  throw std::invalid_argument("No such angle system");
}

DeviceResolution ResolutionOf(PredefinedResolutions resolution) {
  switch (resolution) {
    case PredefinedResolutions::Default:
      return DeviceResolution::Low;
    case PredefinedResolutions::High:
      return DeviceResolution::Medium;
    case PredefinedResolutions::Highest:
    case PredefinedResolutions::Ultra:
      return DeviceResolution::High;
  }
  throw std::invalid_argument("No such resolution");
}

}  // namespace

ActionPropertyResult View::SetUnit(AngleSystem angle, UnitSystem unitSystem) {
  return Unit.Enabled() ? Unit.Set(UnitOf(angle, unitSystem)) : ActionPropertyResult();
}

ActionPropertyResult View::SetResolution(PredefinedResolutions resolution) {
  return Resolution.Enabled() ? Resolution.Set(ResolutionOf(resolution)) : ActionPropertyResult();
}

}  // namespace Kavrel::Orvo
