#include "programs/straightness/prepare/ConnectPageViewModel.h"

#include "programs/indexing/LaserIndexing.h"

namespace Kavrel::Orvo::Straightness {

ConnectPageViewModel::ConnectPageViewModel(StraightnessContext const& context)
    : Slots(context, false, [this](LiveDeviceSlotVM& view) { SetUpView(view); }),
      m_Context(context),
      m_Lists(context.Services.DeviceManager, context.Services.Lexicon) {}

void ConnectPageViewModel::SetUpView(LiveDeviceSlotVM& view) {
  view.SetCanZoom(true);
  view.SetForceNoZero(!m_Context.Logic.CanZero());
  view.AdditionalContextMenuItems.Add(Indexing::LaserIndexing::MenuItem(
      m_Context.Services.Lexicon, m_Context.OpenLaserCalibrationModule, "calibratehorizontal"));
}

void ConnectPageViewModel::OnEnter() {
  ViewModelBase::OnEnter();
  Slots.OnEnter();
  m_Lists.OnEnter();
  WhileShown(m_Context.Services.DeviceManager.DeviceSelected, [this](DeviceSlot&, IDevice*) { RefreshCommands(); });
  RefreshCommands();
}

void ConnectPageViewModel::OnExit() {
  ViewModelBase::OnExit();
  m_Lists.OnExit();
  Slots.OnExit();
  m_Context.Services.DeviceManager.StopDiscovery();
}

}  // namespace Kavrel::Orvo::Straightness
