#pragma once

#include "programs/service/ServicePage.h"

namespace Kavrel::Orvo {
class DeviceSlot;
}

namespace Kavrel::Orvo::Service {

enum class DetectorCalibrationViewState { List, Information, SerialNumber, Calibration };

// The wizard for one device at a time: choose it, inspect it, write its serial number, and calibrate it if it is a
// vibration probe.
class DetectorCalibrationVM : public ServicePage {
  Q_OBJECT
  VIEW("Orvo/Service/DetectorCalibration.qml")
  Q_PROPERTY(Kavrel::Orvo::VM* SubViewVM READ SubViewVM NOTIFY SubViewVMChanged)
  NOTIFIED_READONLY(QString, StepTitle)
  NOTIFIED_READONLY(bool, PreviousVisible)
  NOTIFIED_READONLY(bool, NextVisible)
  NOTIFIED_READONLY(bool, NextIsEnabled)
  COMMAND(Next, [this] { Owner.Fire(ServiceFSMEvent::Next); })
  COMMAND(Previous, [this] { Owner.Fire(ServiceFSMEvent::Back); })

 public:
  using ServicePage::ServicePage;

  // Declares the wizard's slot.
  void OnEnter() override;
  void OnExit() override;

  void SetSubViewState(DetectorCalibrationViewState state);
  VM* SubViewVM() const { return m_SubViewVM.get(); }

  Q_SIGNAL void SubViewVMChanged();

 private:
  DeviceSlot& Slot() const;
  void ShowList();
  void ShowSerialNumber();
  void Show(std::unique_ptr<VM> page);

  std::unique_ptr<VM> m_SubViewVM;
  std::vector<Subscription> m_StepEvents;
};

}  // namespace Kavrel::Orvo::Service
