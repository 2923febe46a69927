#include "devices/services/devices/IDevice.h"

namespace Kavrel::Orvo {

Function* IDevice::Function(DeviceFunction id) const {
  auto const found = std::ranges::find(Functions(), id, [](auto const& f) { return f->FunctionIdentifier(); });
  return found != Functions().end() ? found->get() : nullptr;
}

}  // namespace Kavrel::Orvo
