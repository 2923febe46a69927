#pragma once

#include <QDateTime>
#include <memory>

#include "calculations/train/TrainCalc.h"
#include "programs/shaft/model/CalcResult.h"

namespace Kavrel::Orvo::Shaft {

class ShaftDataModel;
class ShaftMachine;

enum class CalculationObjectType {
  AsFound,  // as measured before any adjustment
  AsLeft,   // the latest measurements with their live adjustments
};

// One entry in the result history of a coupling.
struct CalcContainer {
  int Index;                                              // of the coupling
  bool IsCompensated;                                     // changed by an adjustment at the neighbouring coupling
  bool IsAdjusted;                                        // the result after a live adjustment
  OffsetAngleOperations CalcResult;                       // NaN for a coupling outside the calculated train
  std::shared_ptr<ShaftMeasurementInstance> Measurement;  // null for a compensated result
  int Measurementnumber;                                  // among those of the coupling, from 1
  std::optional<QDateTime> MoveTime{};                    // of a compensated result: the adjustment that changed it
};

struct CalcContextMachine {
  TrainMachine* Result;  // null when missing distances end the train before this machine
  std::shared_ptr<ShaftMachine> Meta;
};

class CalcContextCoupling {
 public:
  CalcContextCoupling(ShaftDataModel const& model, int index, TrainCoupling* result);

  TrainCoupling* Result;  // null when missing distances end the train before this coupling
  std::shared_ptr<ShaftCoupling> Meta;
  bool ThermalCompensationEnabled;
  bool HasThermalCompensation;

  // Calculated at each call, so it follows live values, the tolerances and the gap setting.
  Shaft::CalcResult CalcResult() const;
  // All four results are numbers.
  bool HasMeasurement() const;
  bool IsAdjusted() const { return Result && Result->MeasuredOffsetAngle.LiveCompensationAvailable(); }
  bool IsCompensated() const { return Result && Result->IsCompensated(); }
  // The measurement that gives the coupling's result as left, or null.
  std::shared_ptr<ShaftMeasurementInstance> const& Instance() const { return m_Instance; }
  std::optional<MeasurementMethod> InstanceMethod() const;
  // What the two values of CalcResult are. A manual entry is an offset and an angle on every type of coupling.
  ShaftMeasurementType ResultType() const;
  bool ShowGap() const;

 private:
  ShaftDataModel const* m_Model;
  std::shared_ptr<ShaftMeasurementInstance> m_Instance;
};

// The calculated result of the whole setup: a snapshot of the data model, which must outlive it. Main thread only.
class ShaftCalcContext {
 public:
  ShaftCalcContext(ShaftDataModel const& model, CalculationObjectType type, bool keepCouplingResultHistory);

  ShaftDataModel const& Model() const { return m_Model; }
  CalculationObjectType Type() const { return m_Type; }
  // Calculates everything again. All pointers and references into the lists below become invalid.
  void SyncAll();
  // After feet were locked or unlocked.
  void SyncLockedFeet();

  std::vector<CalcContextMachine> const& Machines() const { return m_Machines; }
  std::vector<CalcContextCoupling> const& Couplings() const { return m_Couplings; }
  // The result history of each coupling, oldest first.
  std::vector<std::vector<CalcContainer>> const& FullResultCouplingsList() const { return m_History; }
  TrainCalc& Train() const { return *m_Train; }

  // The entry as it is shown: the values of its measurement, or those after its adjustment.
  CalcResult ResultOf(CalcContainer const& entry) const;
  // In a context as found, with history: the coupling has several results from before its first known move. A machine
  // may have been moved between them, so the newest one is not surely how it was found.
  bool IsMeasuredAgain(int coupling) const;
  bool IsAnyMeasuredAgain() const;

  // All feet of the machine are where they should be against the locked ones. False without distances.
  bool IsInPlace(int machine, Direction direction) const;
  bool IsInPlace(int machine) const { return IsInPlace(machine, Direction::V) && IsInPlace(machine, Direction::H); }
  bool AreMachinesInPlace(int coupling) const { return IsInPlace(coupling) && IsInPlace(coupling + 1); }

  // `machine` is an element of Machines().
  bool HasAllMachineDistances(CalcContextMachine const& machine, bool includeSDistance) const;
  double DistanceFromLastFootToS(CalcContextMachine const& machine) const;

 private:
  int IndexOf(CalcContextMachine const& machine) const;
  void SyncThermalCompensation();
  void SyncMeasurements();

  ShaftDataModel const& m_Model;
  CalculationObjectType m_Type;
  bool m_KeepHistory;
  std::unique_ptr<TrainCalc> m_Train;
  std::vector<CalcContextMachine> m_Machines;
  std::vector<CalcContextCoupling> m_Couplings;
  std::vector<std::vector<CalcContainer>> m_History;
};

}  // namespace Kavrel::Orvo::Shaft
