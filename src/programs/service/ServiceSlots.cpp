#include "programs/service/ServiceSlots.h"

namespace Kavrel::Orvo::Service::ServiceSlots {
namespace {

using enum DetectorTypes;

std::vector<DetectorTypes> ShaftDetectorsAnd(std::initializer_list<DetectorTypes> others) {
  std::vector types{OrvoCuv_LM_M_28, OrvoGar_M, OrvoFex_M, OrvoHol_M, OrvoCuv_LM_S_28, OrvoGar_S, OrvoFex_S, OrvoHol_S};
  types.insert(types.end(), others);
  return types;
}

}  // namespace

DeviceSpecification ForWizard() {
  return {.Name = "Device",
          .DetectorTypes = ShaftDetectorsAnd({OrvoMek, OrvoNuv}),
          .Filter = [](IDevice const& device) { return !device.IsDemo() && !device.IsTest(); }};
}

DeviceSpecification ForBench(QString const& name, bool includeTest) {
  return {.Name = name,
          .DetectorTypes = ShaftDetectorsAnd({OrvoNuv, OrvoKem, OrvoLim, OrvoNim, OrvoTel}),
          .IncludeTest = includeTest};
}

}  // namespace Kavrel::Orvo::Service::ServiceSlots
