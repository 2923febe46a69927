#pragma once

#include <memory>

#include "calculations/shaft/IOffsetAngle.h"
#include "platform/Event.h"

namespace Kavrel::Orvo::Shaft {

class ShaftCalcContext;
class ShaftDataModel;
class ShaftLiveHandler;

// Turns the planned moves of feet into simulated coupling values and foot values of a calculation context.
class ShaftSimulationModel {
 public:
  enum class CurrentSimulationState { Inactive, Input, Active };

  // The live handler may be null.
  ShaftSimulationModel(ShaftDataModel& dataModel, ShaftLiveHandler* liveHandler)
      : m_DataModel(dataModel), m_LiveHandler(liveHandler) {}

  CurrentSimulationState State() const { return m_State; }
  // Never null: without a context it creates an as-left one.
  std::shared_ptr<ShaftCalcContext> const& CalcContext();
  void SetCalcContext(std::shared_ptr<ShaftCalcContext> value);
  Event<> SimulationChanged;

  // For the adjustment guide: a new context whose couplings and feet follow the planned moves.
  void StartInput();
  // For live adjustment: the feet follow the plan, and the plan shrinks to what remains when a live method ends.
  void Activate();
  void Deactivate();
  void SyncFootBeforeAdjustValues();

  // A value counts when it is a number other than 0. Bad indices return false.
  bool AnySimulationValue() const { return AnySimulationValueVertical() || AnySimulationValueHorizontal(); }
  bool AnySimulationValueVertical() const { return AnySimulationValue(Direction::V); }
  bool AnySimulationValueHorizontal() const { return AnySimulationValue(Direction::H); }
  bool AnySimulationValue(Direction direction) const;
  bool FootHasSimValue(int machine, int foot, Direction direction) const;

 private:
  bool MachineHasSimValue(int machine, Direction direction) const;
  void SyncCouplings();
  void SyncFeet();
  void OnLiveMethodChanged();

  ShaftDataModel& m_DataModel;
  ShaftLiveHandler* m_LiveHandler;
  CurrentSimulationState m_State = CurrentSimulationState::Inactive;
  std::shared_ptr<ShaftCalcContext> m_Context;
  Subscription m_UpdateNeeded;
  Subscription m_LiveMethodChanged;
};

}  // namespace Kavrel::Orvo::Shaft
