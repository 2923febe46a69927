#include "programs/shaft/softfoot/pages/SoftfootPageVM.h"

#include "foundation/texts/Lexicon.h"
#include "gui/controls/devices/DeviceListWidgetVM.h"
#include "gui/dialogs/Dialogs.h"
#include "persistence/document/HorizontalShaftPart.h"
#include "programs/shaft/softfoot/SoftfootProgram.h"

namespace Kavrel::Orvo::Shaft {

Scene* SoftfootPageVM::GetScene() const { return &Owner.Stage.Main; }
ObjectListModelBase* SoftfootPageVM::ValueVMs() const { return &Owner.ValueVMs; }
void SoftfootPageVM::Send(SoftfootFSMEvent event) { Owner.SendEvent(event); }

bool SoftfootPageVM::AreUnitsUpright() const {
  return Owner.MeasurementModel.AreUpright(Owner.DataModel.Part().InclinometerZeroingValue);
}

// The lists are in the order of the machines on the page.
void SoftfootPageVM::ChooseUnits() {
  DeviceManager& devices = Owner.Services.DeviceManager;
  DeviceSlot *const m = devices.Slots().at(0).get(), *const s = devices.Slots().at(1).get();
  ShowDeviceListsInWindow(Owner.Services.Dialogs.Popups, devices,
                          Owner.DataModel.IsMirrored() ? std::vector{m, s} : std::vector{s, m});
}

void SoftfootPageVM::OnEnter() {
  DeviceManager& devices = Owner.Services.DeviceManager;
  WhileShown(devices.DeviceSelected, [this](DeviceSlot&, IDevice*) { UpdateDetectorStatus(); });
  WhileShown(devices.DeviceDeselected, [this](DeviceSlot&, IDevice&) { UpdateDetectorStatus(); });
  WhileShown(Owner.Services.Frames.Frame, [this] { UpdateMessage(); });
  UpdateDetectorStatus();
}

void SoftfootPageVM::UpdateMessage() { SetMessage(MessageKey() ? Owner.Services.Lexicon[MessageKey()] : QString()); }

void SoftfootPageVM::UpdateDetectorStatus() {
  SetCanTakeValue(Owner.Services.DeviceManager.AllSlotsAssigned());
  UpdateMessage();
  RefreshCommands();
}

}  // namespace Kavrel::Orvo::Shaft
