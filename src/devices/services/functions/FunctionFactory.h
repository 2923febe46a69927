#pragma once

#include "devices/services/functions/Function.h"

namespace Kavrel::Orvo::FunctionFactory {

// A function that the device has announced, still without configuration. Null for the kinds that the application has no
// use for.
std::unique_ptr<Function> CreateFunction(IInternalDevice* owner, DeviceFunction id);

}  // namespace Kavrel::Orvo::FunctionFactory
