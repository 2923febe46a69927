#pragma once

namespace Kavrel::Orvo::Shaft {

// The page that the shaft program shows. The names are also those of the workflow tasks.
enum class ShaftSuperState {
  Prepare,
  Measure,
  Result,
  Adjust,
  Report,
  ThermalCompCoupling,
  Softfoot,
  ShimView,
  LockFeet,
  MachineChoice,
  ThermalCompMachine,
  AdjustmentGuide
};

}  // namespace Kavrel::Orvo::Shaft
