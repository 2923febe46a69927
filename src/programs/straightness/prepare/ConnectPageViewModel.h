#pragma once

#include "gui/controls/devices/DeviceListWidgetVM.h"
#include "programs/straightness/common/LiveSlots.h"

namespace Kavrel::Orvo::Straightness {

// Where the user chooses the laser and the detector, and sets them up by their live views.
class ConnectPageViewModel : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Straightness/ConnectPage.qml")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Slots READ GetSlots CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* DeviceLists READ GetDeviceLists CONSTANT)
  // Measuring needs a detector; the laser may be one that the application does not know.
  COMMAND(
      MeasureCommand, [this] { m_Context.Fsm.Fire(StraightnessFSMEvent::Measure); },
      [this] { return m_Context.Logic.MeasurementFSM.Selected(DetectorSlotName) != nullptr; })

 public:
  explicit ConnectPageViewModel(StraightnessContext const& context);

  void OnEnter() override;
  void OnExit() override;

  LiveSlots Slots;

 private:
  ObjectListModelBase* GetSlots() { return &Slots; }
  ObjectListModelBase* GetDeviceLists() { return &m_Lists.DeviceLists; }
  void SetUpView(LiveDeviceSlotVM& view);

  StraightnessContext const& m_Context;
  DeviceListWidgetCollectionVM m_Lists;
};

}  // namespace Kavrel::Orvo::Straightness
