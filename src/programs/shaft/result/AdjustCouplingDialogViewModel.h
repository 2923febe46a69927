#pragma once

#include "gui/framework/ViewModelBase.h"
#include "programs/shaft/prepare/MountingQuestion.h"

Q_MOC_INCLUDE("gui/controls/targets/DetectorPairVM.h")

namespace Kavrel::Orvo::Shaft {

// Before a coupling of a train is adjusted: its two detectors, and their distances to check. The owner calls OnEnter
// before the popup is shown and OnExit when it has closed, however it was closed.
class AdjustCouplingDialogViewModel : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Shaft/AdjustCouplingDialog.qml")
  Q_PROPERTY(Kavrel::Orvo::DetectorPairVM* DetectorVM READ DetectorVM CONSTANT)
  // In mm. Only SubmitDistances stores them.
  NOTIFIED(double, SM)
  // To the coupling's centre; of a spacer shaft to its end A.
  NOTIFIED(double, SC)
  NOTIFIED_READONLY(bool, IsSpacerShaft)
  // The product names of the detectors; empty for an empty slot.
  NOTIFIED_READONLY(QString, LabelM)
  NOTIFIED_READONLY(QString, LabelS)
  NOTIFIED_READONLY(QString, CouplingIndexLabel)
  NOTIFIED_READONLY(bool, SetupIsMirrored)
  COMMAND(
      SubmitDistances, [this] { Submit(); }, [this] { return SM() > 0 && !std::isnan(SC()); })

 public:
  explicit AdjustCouplingDialogViewModel(ShaftProgramContext const& context);

  void OnEnter() override;
  void OnExit() override;

 private:
  DetectorPairVM* DetectorVM() const { return &m_Context.DetectorVM; }
  void ShowDistances();
  void UpdateLabels();
  void Submit();

  ShaftProgramContext const& m_Context;
  bool m_IsSCProposed = false;
  MountingQuestion m_Mounting;
};

}  // namespace Kavrel::Orvo::Shaft
