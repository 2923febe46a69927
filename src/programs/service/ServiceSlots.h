#pragma once

#include "devices/services/devices/DeviceSlot.h"

// What the device slots of the service pages accept.
namespace Kavrel::Orvo::Service::ServiceSlots {

// Real devices whose serial number can be written.
DeviceSpecification ForWizard();
DeviceSpecification ForBench(QString const& name, bool includeTest);

}  // namespace Kavrel::Orvo::Service::ServiceSlots
