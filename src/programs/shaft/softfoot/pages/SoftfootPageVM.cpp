#include "programs/shaft/softfoot/pages/SoftfootPageVM.h"

#include "foundation/texts/Lexicon.h"
#include "gui/controls/devices/DeviceListWidgetVM.h"
#include "gui/dialogs/Dialogs.h"
#include "programs/shaft/softfoot/SoftfootProgram.h"

namespace Kavrel::Orvo::Shaft {

Scene* SoftfootPageVM::GetScene() const { return &Owner.Stage.Main; }
ObjectListModelBase* SoftfootPageVM::ValueVMs() const { return &Owner.ValueVMs; }
void SoftfootPageVM::Send(SoftfootFSMEvent event) { Owner.SendEvent(event); }
void SoftfootPageVM::ChooseUnits() {
  ShowDeviceListsInWindow(Owner.Services.Dialogs.Popups, Owner.Services.DeviceManager);
}

void SoftfootPageVM::OnEnter() {
  DeviceManager& devices = Owner.Services.DeviceManager;
  WhileShown(devices.DeviceSelected, [this](DeviceSlot&, IDevice*) { UpdateDetectorStatus(); });
  WhileShown(devices.DeviceDeselected, [this](DeviceSlot&, IDevice&) { UpdateDetectorStatus(); });
  UpdateDetectorStatus();
}

void SoftfootPageVM::UpdateDetectorStatus() {
  SetCanTakeValue(Owner.Services.DeviceManager.AllSlotsAssigned());
  SetMessage(MessageKey() ? Owner.Services.Lexicon[MessageKey()] : QString());
  RefreshCommands();
}

}  // namespace Kavrel::Orvo::Shaft
