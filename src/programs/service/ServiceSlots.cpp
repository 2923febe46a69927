#include "programs/service/ServiceSlots.h"

#include "devices/bus/catalogue/DetectorDatabase.h"

namespace Kavrel::Orvo::Service::ServiceSlots {
DeviceSpecification ForWizard() {
  return {.Name = "Device",
          .DetectorTypes = DetectorDatabase::TypesFor(ForServiceWizard),
          .Filter = [](IDevice const& device) { return !device.IsDemo() && !device.IsTest(); }};
}

DeviceSpecification ForBench(QString const& name, bool includeTest) {
  return {.Name = name,
          .DetectorTypes = DetectorDatabase::TypesFor(ForServiceBench),
          .IncludeTest = includeTest};
}

}  // namespace Kavrel::Orvo::Service::ServiceSlots
