#pragma once

#include "devices/services/functions/Function.h"

namespace Kavrel::Orvo::FunctionFactory {

// Creates a function that the device has listed, without configuration. Null for functions that the application does
// not use.
std::unique_ptr<Function> CreateFunction(IInternalDevice* owner, DeviceFunction id);

}  // namespace Kavrel::Orvo::FunctionFactory
