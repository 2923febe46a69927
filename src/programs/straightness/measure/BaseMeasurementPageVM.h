#pragma once

#include "gui/controls/devices/FilterSelectionVM.h"
#include "gui/dialogs/messages/MessageAreaVM.h"
#include "programs/framework/ConnectionWait.h"
#include "programs/framework/DoubleTapGuard.h"
#include "programs/straightness/common/LiveSlots.h"
#include "programs/straightness/common/ReferenceModesViewModel.h"
#include "programs/straightness/common/ResultTableVM.h"
#include "programs/straightness/measure/MeasurementDialogs.h"

namespace Kavrel::Orvo::Straightness {

// What both measuring pages share: the live views, the table that chooses the point, and the measuring machine.
class BaseMeasurementPageVM : public ViewModelBase, public IMessager {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Slots READ GetSlots CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::Straightness::ResultTableVM* ResultTable READ GetResultTable CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::Straightness::ReferenceModesViewModel* ReferenceMode READ GetReferenceMode CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::FilterSelectionVM* Filter READ GetFilter CONSTANT)
  NOTIFIED_READONLY(QString, Message)
  NOTIFIED_READONLY(bool, CanTakeValue)
  // There are no points, or bores without a distance of their own.
  NOTIFIED_READONLY(bool, NeedsDistances)
  // No detector is chosen, and one can be.
  NOTIFIED_READONLY(bool, NeedsDevices)
  // Nothing is left to measure.
  NOTIFIED_READONLY(bool, IsComplete)
  COMMAND(
      TakeValueCommand, [this] { TakeValue(); }, [this] { return CanTakeValue(); })
  COMMAND(
      ClearValuesCommand, [this] { ClearValues(); }, [this] { return Logic().CanClearPoint(ActivePoint()); })
  COMMAND(DistancesCommand, [this] { m_Context.Fsm.Fire(StraightnessFSMEvent::Distance); })
  COMMAND(DevicesCommand, [this] { m_Context.Fsm.Fire(StraightnessFSMEvent::Prepare); })
  COMMAND(ResultCommand, [this] { m_Context.Fsm.Fire(StraightnessFSMEvent::Result); })

 public:
  void OnEnter() override;
  void OnExit() override;

  bool IsMultiline() const override { return true; }
  double Opacity() const override { return 0.4; }

  LiveSlots Slots;
  ResultTableVM ResultTable;
  ReferenceModesViewModel ReferenceMode;

 protected:
  using State = StraightnessMeasurementState;

  explicit BaseMeasurementPageVM(StraightnessContext const& context);

  // Sets the message and whether a value can be taken, in the states in which the devices are in order.
  virtual void UpdateStatus(State state) = 0;
  // Another point is active, its readings changed, or the detector has a new live view.
  virtual void ShowActivePoint() = 0;
  virtual bool ShowsLaser(LiveDeviceSlotVM const& view) const = 0;
  // The nearest row below the active one that has no value or no centre, or else the nearest above; -1 without any.
  int FindNextRow() const;
  // The user may go on to the next point without a value. At a bore, the list of its values shows that one is missing.
  bool LacksValue() const {
    return Logic().MeasurementFSM.HasLastValueFailed() && !Logic().IsBoreCenter() && !IsComplete();
  }
  // The next value goes to this point.
  void SetActivePoint(QUuid const& point);
  // `message` is a text key, or null for no message.
  void SetStatus(char const* message, bool canTakeValue);

  StraightnessMeasurementLogic& Logic() const { return m_Context.Logic; }
  // Where the detector is. The table marks it, except while distances are typed.
  QUuid ActivePoint() const { return QUuid(m_Context.DataModel.StoredPoint()); }
  // Null when the detector's live view is of another kind.
  template <class T>
  T* DetectorView() const {
    LiveDeviceSlotVM const* const slot = Slots.Named(DetectorSlotName);
    return slot ? qobject_cast<T*>(slot->DeviceVM()) : nullptr;
  }

  StraightnessContext const& m_Context;

 private:
  ObjectListModelBase* GetSlots() { return &Slots; }
  ResultTableVM* GetResultTable() { return &ResultTable; }
  ReferenceModesViewModel* GetReferenceMode() { return &ReferenceMode; }
  FilterSelectionVM* GetFilter() { return &m_Context.FilterSelection; }
  void SetUpView(LiveDeviceSlotVM& view);
  bool IsMissing(ResultTableRow const& row) const;
  int PositionToContinue() const;
  void OnActiveRowChanged();
  void OnStateChanged(State state);
  QString FindDetectorMessage() const;
  void TakeValue();
  void ClearValues();

  std::optional<MeasurementDialogs> m_Dialogs;
  ConnectionWait m_Wait{m_Context.Services.Frames, [this] { SetMessage(FindDetectorMessage()); }};
  DoubleTapGuard m_DoubleTap{m_Context.Services.Frames};
};

}  // namespace Kavrel::Orvo::Straightness
