#pragma once

#include "programs/shaft/result/FullResultTableVM.h"
#include "programs/shaft/result/ResultAdjustVMBase.h"

namespace Kavrel::Orvo::Shaft {

class TrainTableVM;

// The result as found or as left: on the machines, as a graph, or in the table of a coupling or of the train.
class ResultPageVM : public ResultAdjustVMBase {
  Q_OBJECT
  VIEW("Orvo/Shaft/ResultPage.qml")
  Q_PROPERTY(Kavrel::Orvo::Shaft::FullResultTableVM* ResultTable READ ResultTable CONSTANT)
  // Null unless the setup is a train.
  Q_PROPERTY(QObject* TrainTable READ TrainTable CONSTANT)
  NOTIFIED_READONLY(bool, ShowsCouplingTable)
  NOTIFIED_READONLY(bool, IsAsLeft)
  // A coupling was measured again before it was adjusted. Then "as found" would be said of the newest measurement.
  NOTIFIED_READONLY(bool, IsMeasuredAgain)
  NOTIFIED_READONLY(bool, CanChangeCalculationObjectType)
  NOTIFIED_READONLY(bool, CanChangeZoomLevel)
  // Of the current coupling.
  NOTIFIED_READONLY(bool, CouplingIsUncertain)
  NOTIFIED_READONLY(bool, CouplingAdjusted)
  NOTIFIED_READONLY(bool, CouplingThermalCompensated)
  // A value of that direction is outside tolerance, at any coupling.
  NOTIFIED_READONLY(bool, VIsOutside)
  NOTIFIED_READONLY(bool, HIsOutside)

  COMMAND(
      PreviousCoupling, [this] { StepCoupling(-1); }, [this] { return CurrentCouplingIndex() > 0; })
  COMMAND(
      NextCoupling, [this] { StepCoupling(1); }, [this] { return CurrentCouplingIndex() < CouplingCount() - 1; })
  COMMAND(
      ShowTrainCommand, [this] { ChooseTable(TableTypes::Train); }, [this] { return !LockFeetEnabled(); })
  COMMAND(
      ShowCouplingCommand, [this] { ChooseTable(TableTypes::Coupling); }, [this] { return !LockFeetEnabled(); })
  // The parameter is "AsFound" or "AsLeft".
  COMMAND(ChangeCalculationObjectTypeCommand,
          [this](QVariant const& name) { ShowAsLeft(name.toString() == u"AsLeft"); })
  COMMAND(CollapseTableExpanderCommand, [this] { SetExpandedTableIcons(false); })
  COMMAND(ChangeZoomLevel, [this] { ToggleZoom(); })
  COMMAND(AdjustCommand, [this] { Adjust(); })
  COMMAND(
      MeasureCouplingCommand, [this] { MeasureCoupling(); }, [this] { return CouplingToMeasure() > 0; })
  COMMAND(ReportCommand, [this] { m_Context.Program.SendEvent(ShaftFSMEvent::Report); })

 public:
  explicit ResultPageVM(ShaftProgramContext const& context);
  ~ResultPageVM() override;

  void OnEnter() override;
  void OnExit() override;

  FullResultTableVM* ResultTable() { return &m_ResultTable; }
  // Of the first two machines.
  bool AllFeetUnlocked() const;
  bool OnlySMachineLocked() const;
  bool LockFeetTabVisible() const override;
  double Opacity() const override { return IsVertical() ? 0.8 : 0.4; }
  // Every coupling is measured; no value asks for an adjustment.
  bool IsMeasured() const { return m_Need < Need::Measure; }
  bool IsAligned() const { return m_Need < Need::Adjust; }
  // The number of the coupling to which the main button leads to measure, from 1; else 0.
  int CouplingToMeasure() const;

 private:
  // Of a coupling. The later in this list, the more urgent.
  enum class Need { Nothing, MeasureAgain, Adjust, Measure };

  QObject* TrainTable() const;
  void UpdateResult(ViewUpdateFlags flags) override;
  bool IsResultOutdated() const;
  void UpdateTables();
  Need FindNeed(ShaftCalcContext const& now, int coupling) const;
  void UpdateNextStep();
  void UpdateWarnings();
  void UpdateVerdict();
  void OnIsAdjustedChanged();
  void ShowAsLeft(bool asLeft);
  void StepCoupling(int step);
  void Adjust();
  void MeasureCoupling();
  void ToggleZoom();
  NextStep FindNext() override;
  QString ResultToAdjust() const;
  QString MessageInView() const;
  QString ShownResult() const;
  int FindShimmedCoupling() const;
  QString FindSoftfootMessage() const;

  FullResultTableVM m_ResultTable;
  std::unique_ptr<TrainTableVM> m_TrainTable;
  // What the couplings need most, and where the user goes for that.
  Need m_Need = Need::Nothing;
  int m_CouplingInNeed = 0;
};

}  // namespace Kavrel::Orvo::Shaft
