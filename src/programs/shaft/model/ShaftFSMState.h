#pragma once

namespace Kavrel::Orvo::Shaft {

// The states of the shaft program. ShaftFSM.cpp defines how they are nested.
enum class ShaftFSMState {
  Running,
  Start,
  Prepare,
  PrepareIdle,
  VeruMenu,  // the "+" menu of a machine or coupling is open
  ThermalCompCoupling,
  ThermalCompCouplingV,
  ThermalCompCouplingH,
  ThermalCompMachine,
  ThermalCompMachineV,
  ThermalCompMachineH,
  ShimView,
  DistanceInput,
  DistanceInputField,  // entered again for each field that gets the focus
  Measure,
  Result,
  ResultVH,
  ResultV,
  ResultH,
  Adjust,
  AdjustVH,
  AdjustV,
  AdjustH,
  Report,
  ReportIdle,
  ReportMachineImage,
  ReportSoftfootImage,
  ReportResultImageV,
  ReportResultImageH,
  LockFeet,
  MachineChoice,
  AdjustmentGuide,
  Mirror,
  Exit,
  SoftFoot
};

}  // namespace Kavrel::Orvo::Shaft
