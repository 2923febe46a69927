#include "devices/services/functions/FunctionFactory.h"

#include "devices/services/functions/Battery.h"
#include "devices/services/functions/Inclinometer.h"
#include "devices/services/functions/Laser.h"
#include "devices/services/functions/Node.h"
#include "devices/services/functions/Operation.h"
#include "devices/services/functions/Psd.h"
#include "devices/services/functions/View.h"

namespace Kavrel::Orvo {
namespace {

template <class... Kinds>
std::unique_ptr<Function> Create(IInternalDevice* owner, DeviceFunction id) {
  std::unique_ptr<Function> function;
  ((Kinds::Id == id ? void(function = std::make_unique<Kinds>(owner)) : void()), ...);
  return function;
}

}  // namespace

std::unique_ptr<Function> FunctionFactory::CreateFunction(IInternalDevice* owner, DeviceFunction id) {
  return Create<Node, Psd, Inclinometer, Battery, Laser, Tilt, View, Operation>(owner, id);
}

}  // namespace Kavrel::Orvo
