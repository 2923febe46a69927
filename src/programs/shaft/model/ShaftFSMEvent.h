#pragma once

namespace Kavrel::Orvo::Shaft {

// The events that pages send to the shaft program's state machine.
enum class ShaftFSMEvent {
  Back,
  Proceed,
  Prepare,
  Measure,
  Result,
  Adjust,
  Report,
  SetupIsMirroredChanged,
  CloseSidebarRight,
  CloseSidebarLeft,
  EnterDistance,
  ClosePopups,
  SidebarContent,
  CloseVeruMenus,
  Done,
  Tolerances,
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
  ResultAdjustNone,
  MachineChoice,
  RefreshMachines,
  VeruMenuButton,       // argument: index of the "+" button among those shown
  ReportMachineImage,   // argument: machine index
  ReportSoftfootImage,  // argument: machine index
  ReportResultImageV,
  ReportResultImageH,
  SessionGotLocked,
  ThermalCompMachine,
  AdjustmentGuide
};

}  // namespace Kavrel::Orvo::Shaft
