#include "programs/service/wizard/DetectorCalibrationVM.h"

#include "devices/services/detectors/DetectorModel.h"
#include "devices/services/devices/DeviceManager.h"
#include "foundation/texts/Lexicon.h"
#include "gui/controls/devices/DeviceListWidgetVM.h"
#include "gui/framework/Frame.h"
#include "programs/service/ServiceSlots.h"
#include "programs/service/wizard/ProbeDetectorCalibrationVM.h"
#include "programs/service/wizard/SetDetectorSerialVM.h"
#include "programs/service/wizard/UnitInformationVM.h"

namespace Kavrel::Orvo::Service {

DeviceSlot& DetectorCalibrationVM::Slot() const { return *Services.DeviceManager.Slots().front(); }

// The test benches leave their own slots behind, which take simulated devices and no probe.
void DetectorCalibrationVM::OnEnter() {
  Services.DeviceManager.Configure(DevicePriority::None, {ServiceSlots::ForWizard()});
}

void DetectorCalibrationVM::OnExit() {
  Show(nullptr);
  Slot().ClearSelected();
  ServicePage::OnExit();
}

void DetectorCalibrationVM::SetSubViewState(DetectorCalibrationViewState state) {
  using enum DetectorCalibrationViewState;
  SetPreviousVisible(state != List);
  SetNextVisible(state != Calibration);
  auto* const probe = dynamic_cast<VibDetectorModel*>(Slot().Selected());
  if (state == Calibration && !probe) return SetStepTitle(Services.Lexicon["Service_Step_NoCalibration"]);

  SetStepTitle(Services.Lexicon["Service_Step_" + EnumName(state)]);
  switch (state) {
    case List:
      return ShowList();
    case Information:
      Show(std::make_unique<UnitInformationVM>(Slot().Selected(), Services.Lexicon));
      return SetNextIsEnabled(true);
    case SerialNumber:
      return ShowSerialNumber();
    case Calibration:
      return Show(std::make_unique<ProbeDetectorCalibrationVM>(Services.Messages, Services.Lexicon, *probe));
  }
}

void DetectorCalibrationVM::ShowList() {
  Slot().ClearSelected();
  auto list = std::make_unique<DeviceListWidgetVM>(Services.DeviceManager, Slot(), Services.Lexicon);
  list->SetName({});
  Show(std::move(list));
  Services.DeviceManager.StartListing();
  m_StepEvents.emplace_back([this] { Services.DeviceManager.StopListing(); });

  auto const update = [this](auto&&...) {
    DetectorState const state = Slot().Selected() ? Slot().Selected()->State() : DetectorState::Offline;
    SetNextIsEnabled(state == DetectorState::Available || state == DetectorState::Connected);
  };
  m_StepEvents.push_back(Slot().DeviceSelected.Subscribe(update));
  m_StepEvents.push_back(Slot().DeviceStateChanged.Subscribe(update));
  update();
}

void DetectorCalibrationVM::ShowSerialNumber() {
  auto page = std::make_unique<SetDetectorSerialVM>(Services, Slot());
  auto const update = [this, shown = page.get()] { SetNextIsEnabled(shown->HasValidSerial()); };
  Show(std::move(page));
  m_StepEvents.push_back(m_SubViewVM->SubscribePropertyChanged("HasValidSerial", update));
  update();
}

void DetectorCalibrationVM::Show(std::unique_ptr<VM> page) {
  m_StepEvents.clear();
  Services.Frame.Focus.ClearFocus();
  if (m_SubViewVM) m_SubViewVM->OnExit();
  if (page) page->OnEnter();
  auto old = std::exchange(m_SubViewVM, std::move(page));
  NotifyPropertyChanged("SubViewVM");
  if (old) old.release()->deleteLater();  // its view is destroyed first
}

}  // namespace Kavrel::Orvo::Service
