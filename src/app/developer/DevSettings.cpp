#include "app/developer/DevSettings.h"

#include "programs/values/ValuesMeasurementLogic.h"

namespace Kavrel::Orvo {

std::vector<DevSetting> DevSettings(LayoutRootViewModel& root, Cirrane::CirraneEnvironment& cloud) {
  // Switches that need the display unit's own operating system stay off.
  auto const off = [] { return false; };
  auto const ignore = [](bool) {};
  using Values::ValuesMeasurementLogic;
  return {{"DevSetting_CirraneTestEnvironment", [&cloud] { return cloud.UseTestEnvironment(); },
           [&cloud](bool value) { cloud.SetUseTestEnvironment(value); }},
          {"DevSetting_AutoRecZeroInterval", [] { return ValuesMeasurementLogic::AllowZeroAutoRecInterval; },
           [](bool value) { ValuesMeasurementLogic::AllowZeroAutoRecInterval = value; }},
          {"DevSetting_ShowTouches", off, ignore},
          {"DevSetting_EnableADB", off, ignore},
          {"DevSetting_ShowFPS", [&root] { return root.FPSUpdateRunning(); },
           [&root](bool) { root.FPSCommand()->Execute(); }}};
}

}  // namespace Kavrel::Orvo
