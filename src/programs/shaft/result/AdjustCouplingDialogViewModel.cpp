#include "programs/shaft/result/AdjustCouplingDialogViewModel.h"

#include "devices/services/detectors/PsdDetectorModel.h"
#include "devices/services/devices/DeviceMarketInfo.h"
#include "gui/controls/targets/DetectorPairVM.h"
#include "gui/framework/Frame.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/ShaftMeasurementModel.h"
#include "programs/shaft/prepare/FieldManager.h"

namespace Kavrel::Orvo::Shaft {

AdjustCouplingDialogViewModel::AdjustCouplingDialogViewModel(ShaftProgramContext const& context)
    : m_Context(context), m_Mounting(context) {
  // With the limits of the prepare page.
  static constexpr double Max = FieldManager::MaxDistance;
  connect(this, &AdjustCouplingDialogViewModel::SCChanged, this, [this] {
    m_IsSCProposed = false;
    if (std::abs(SC()) > Max) SetSC(std::copysign(Max, SC()));
  });
  connect(this, &AdjustCouplingDialogViewModel::SMChanged, this, [this] {
    if (SM() > Max) return SetSM(Max);
    if (!m_IsSCProposed) return;
    SetSC(SM() / 2);
    m_IsSCProposed = true;
  });
}

void AdjustCouplingDialogViewModel::ShowDistances() {
  ShaftCoupling const& coupling = m_Context.DataModel.Coupling(m_Context.DataModel.CurrentCouplingIndex());
  SetSM(coupling.SM());
  SetSC(coupling.SC());
  m_IsSCProposed = coupling.IsSCProposed();
}

void AdjustCouplingDialogViewModel::OnEnter() {
  ShaftDataModel const& model = m_Context.DataModel;
  int const index = model.CurrentCouplingIndex();
  ShowDistances();
  SetIsSpacerShaft(model.Coupling(index).CouplingType() == TrainItemType::SpacerShaft);
  SetSetupIsMirrored(model.SetupIsMirrored());
  SetCouplingIndexLabel(m_Context.Services.Lexicon["AdjustmentGuide_Adjust_Coupling"] + ' ' +
                        QString::number(index + 1));
  DetectorVM()->Setup();
  DetectorVM()->SetCanOpenDetectorList(false);
  UpdateLabels();
  WhileShown(m_Context.MeasurementModel.DetectorUpdated, [this](IDevice&) { UpdateLabels(); });
  for (char const* name : {"SM", "SC"}) WhileShown(*this, name, [this] { RefreshCommands(); });
  // Once the question is closed, the old distances are shown again.
  WhileShown(m_Context.DataModel.UpdateNeeded, [this](UpdateFlags flags) {
    if (HasFlag(flags, UpdateFlags::CouplingDistances)) ShowDistances();
  });
}

void AdjustCouplingDialogViewModel::OnExit() {
  m_Mounting.End();
  DetectorVM()->SetCanOpenDetectorList(true);
  DetectorVM()->TearDown();
  m_Context.Services.Frame.Root.CloseSidebar(LayoutRootViewModel::Right);
  ViewModelBase::OnExit();
}

void AdjustCouplingDialogViewModel::UpdateLabels() {
  auto const name = [this](PsdDetectorModel const* detector) {
    return detector ? DeviceMarketInfo::GetDeviceProductName(*detector, m_Context.Services.Lexicon) : QString();
  };
  SetLabelS(name(m_Context.MeasurementModel.S()));
  SetLabelM(name(m_Context.MeasurementModel.M()));
}

void AdjustCouplingDialogViewModel::Submit() {
  ShaftDataModel& model = m_Context.DataModel;
  m_Mounting.SetSM(model.CurrentCouplingIndex(), SM());
  if (!m_IsSCProposed) m_Mounting.SetSC(model.CurrentCouplingIndex(), SC());
  m_Mounting.Ask([this, &model] {
    model.SetDetectorsMounted();
    model.StorePoint({});  // what was begun at another coupling begins again
    RequestClose();
  });
}

}  // namespace Kavrel::Orvo::Shaft
