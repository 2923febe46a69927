#pragma once

#include "programs/straightness/measure/BaseMeasurementPageVM.h"

namespace Kavrel::Orvo::Straightness {

// One reading for each point. The live value is relative to the reference line at the active point.
class StraightnessMeasurementPageVM : public BaseMeasurementPageVM {
  Q_OBJECT
  VIEW("Orvo/Straightness/StraightnessMeasurementPage.qml")

 public:
  explicit StraightnessMeasurementPageVM(StraightnessContext const& context) : BaseMeasurementPageVM(context) {}

  void OnEnter() override;

 private:
  void MoveOn();
  void UpdateStatus(State state) override;
  void ShowActivePoint() override;
  bool ShowsLaser(LiveDeviceSlotVM const& view) const override {
    return view.DeviceInfo() || m_Context.DataModel.HasConnectedLaser();
  }
};

}  // namespace Kavrel::Orvo::Straightness
