#include "programs/shaft/result/AdjustCouplingDialogViewModel.h"

#include "devices/services/detectors/PsdDetectorModel.h"
#include "devices/services/devices/DeviceMarketInfo.h"
#include "gui/controls/targets/DetectorPairVM.h"
#include "gui/framework/Frame.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/ShaftMeasurementModel.h"

namespace Kavrel::Orvo::Shaft {

void AdjustCouplingDialogViewModel::OnEnter() {
  ShaftDataModel const& model = m_Context.DataModel;
  int const index = model.CurrentCouplingIndex();
  SetSM(model.Coupling(index).SM());
  SetSC(model.Coupling(index).SC());
  SetIsSpacerShaft(model.Coupling(index).CouplingType() == TrainItemType::SpacerShaft);
  SetSetupIsMirrored(model.SetupIsMirrored());
  SetCouplingIndexLabel(m_Context.Services.Lexicon["AdjustmentGuide_Adjust_Coupling"] + ' ' +
                        QString::number(index + 1));
  DetectorVM()->Setup();
  DetectorVM()->SetCanOpenDetectorList(false);
  UpdateLabels();
  WhileShown(m_Context.MeasurementModel.DetectorUpdated, [this](IDevice&) { UpdateLabels(); });
  for (char const* name : {"SM", "SC"}) WhileShown(*this, name, [this] { RefreshCommands(); });
}

void AdjustCouplingDialogViewModel::OnExit() {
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
  {
    DataTransaction const transaction(model);
    model.Coupling(model.CurrentCouplingIndex()).SetSM(SM());
    model.Coupling(model.CurrentCouplingIndex()).SetSC(SC());
  }
  m_Context.MeasurementModel.CouplingWithDetectors = model.CurrentCouplingIndex();
  RequestClose();
}

}  // namespace Kavrel::Orvo::Shaft
