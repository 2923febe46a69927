#pragma once

namespace Kavrel::Orvo::Shaft {

// The events that pages send to the shaft program's state machine.
enum class ShaftFSMEvent {
  Back,
  Prepare,
  Measure,
  Result,
  Adjust,
  Report,
  SetupIsMirroredChanged,
  CloseSidebarRight,
  CloseSidebarLeft,
  EnterDistance,
  CloseVeruMenus,
  Done,
  StartSoftfoot,
  Home,
  ThermalCompCoupling,
  ThermalModeV,
  ThermalModeH,
  ShimView,
  LockFeet,
  ResultAdjustV,
  ResultAdjustH,
  ResultAdjustVH,
  MachineChoice,
  RefreshMachines,
  VeruMenuButton,  // argument: index of the "+" button among those shown
  SessionGotLocked,
  ThermalCompMachine,
  AdjustmentGuide
};

}  // namespace Kavrel::Orvo::Shaft
