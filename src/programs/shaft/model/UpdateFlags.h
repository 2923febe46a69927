#pragma once

namespace Kavrel::Orvo::Shaft {

// Which parts of a shaft measurement changed.
enum class UpdateFlags {
  None = 0,
  Mirror = 1,
  MachineSetup = 2,
  CompleteResult = 4,
  NewMeasurement = 8,
  MachineDistances = 16,
  CouplingDistances = 32,
  RPM = 64,
  LockedFeet = 128,
  ThermalCompensation = 256,
  SimulationValue = 512,
  OffsetAngle = CompleteResult | CouplingDistances | ThermalCompensation,
  Everything = -1,
};

constexpr UpdateFlags operator|(UpdateFlags a, UpdateFlags b) {
  return static_cast<UpdateFlags>(static_cast<int>(a) | static_cast<int>(b));
}

// True when at least one of the wanted bits is set.
constexpr bool HasFlag(UpdateFlags flags, UpdateFlags wanted) {
  return (static_cast<int>(flags) & static_cast<int>(wanted)) != 0;
}

}  // namespace Kavrel::Orvo::Shaft
