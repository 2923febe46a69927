#pragma once

#include "gui/controls/targets/DetectorPairVM.h"
#include "gui/dialogs/global/ResolutionLoweredDialogNotifier.h"
#include "programs/framework/ProgramBase.h"
#include "programs/shaft/ShaftFSM.h"
#include "programs/shaft/ShaftProgramContext.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/ShaftMeasurementModel.h"

namespace Kavrel::Orvo {
class GenericReportPageVM;
}

namespace Kavrel::Orvo::Shaft {

class AdjustPageViewModel;
class MeasurementPageVM;
class PreparePageVM;
class ResultPageVM;

// Shaft alignment of horizontal and vertical machines, machine trains and cardan shafts. The session's program type
// decides which. ShaftProgramStates.cpp has the actions of the states, ShaftProgramPages.cpp makes and shows the pages.
class ShaftProgram : public ProgramBase, public IShaftProgram {
  Q_OBJECT
  VIEW("Orvo/Shaft/ShaftFootApp.qml")
  // For the menu of the title area.
  Q_PROPERTY(bool ShowGapVisibile READ ShowGapVisibile CONSTANT)
  Q_PROPERTY(bool GapAvailable READ GapAvailable NOTIFY MenuChanged)
  Q_PROPERTY(bool ShowGap READ ShowGap NOTIFY MenuChanged)
  Q_PROPERTY(bool AdjustmentGuideIsAvailable READ AdjustmentGuideIsAvailable CONSTANT)
  COMMAND(
      ToggleGapCommand, [this] { DataModel.SetShowGap(!ShowGap()); }, [this] { return GapAvailable(); })
  COMMAND(
      AdjustmentGuideCommand, [this] { SendEvent(ShaftFSMEvent::AdjustmentGuide); },
      [this] { return AdjustmentGuideIsEnabled(); })

 public:
  static constexpr char const* MODULE = "ShaftProgram";

  explicit ShaftProgram(ApplicationServices const& services);
  ~ShaftProgram() override;

  QString ProgramName() const override { return MODULE; }
  bool MeasComplete() const override { return DataModel.HasCompleteMeasurement(); }
  // Not during a sweep: its values count as a result already, but may still be refused.
  bool CanFinalize() const override {
    return MeasComplete() && !DataModel.IsLocked() && !MeasurementModel.InstanceHandler.Acquiring() &&
           !MeasurementModel.LiveHandler.IsPositionUncertain();
  }
  QString CanNotFinalizeText() const override;
  bool TemplateIsAvailable() const override { return true; }
  void Lock(QString const& qr, std::function<void(std::exception_ptr)> const& ended = {}) override;
  void Start() override { FSM.Start(ShaftFSMState::Start); }

  void SendEvent(ShaftFSMEvent event) override { FSM.Fire(event); }
  void SendEvent(ShaftFSMEvent event, int argument) override { FSM.Fire(event, argument); }
  void SendToMeasure() override;
  void EnterDistance(QString const& key) override;
  void UpdateHelpContext(ShaftSuperState state) override;
  bool GapAvailable() const override { return DataModel.GapAvailable() && !DataModel.IsLocked(); }
  bool ShowGapVisibile() const override { return !DataModel.IsDetachedCardan(); }
  bool AdjustmentGuideIsAvailable() const override { return DataModel.IsHorizontal() && !DataModel.IsDetachedCardan(); }
  bool AdjustmentGuideIsEnabled() const override;
  void OpenAdjustCoupling() override;
  bool AdjustCouplingActive() const override { return m_AdjustCouplingActive; }

  ShaftSuperState State() const { return m_State; }
  bool ShowGap() const { return DataModel.ShowGap(); }
  Q_SIGNAL void MenuChanged();

  ShaftDataModel DataModel;
  ShaftMeasurementModel MeasurementModel;
  std::unique_ptr<ShaftSceneFSM> const Scene;
  DetectorPairVM DetectorVM;
  ShaftFSM FSM;

 private:
  BaseDataModel& Data() override { return DataModel; }
  void OnPrepare() override;
  void OnExiting() override;
  void OnLockedChanged() override;
  void AskToLeave(std::function<void()> const& leave) override;
  // Asks in any case: uncertain live values cannot be finished before the answer.
  void ShowFinalizeDialog() override {
    AskToLeave([this] { OpenFinalizeDialog(); });
  }
  void SetupWorkflow();
  void UpdateAvailability();
  void OnUpdateNeeded(UpdateFlags flags);

  // ShaftProgramStates.cpp
  void DefineStepActions();
  void DefinePrepareActions();
  void ConfigMeasurementAction();
  void RestoreSessionState();
  void OpenVeruMenu(int button);
  void LockCardanFoot();
  void StartSoftfoot();

  // ShaftProgramPages.cpp
  void CreatePages();
  std::unique_ptr<IReportVM> CreateReportVM(ReportContext const& context);
  void SetApplicationState(ShaftSuperState state);
  VM& PageOf(ShaftSuperState state);
  std::optional<ViewMode> ShownViewMode() const;
  VM& AdjustPage();
  VM& Temporary(std::unique_ptr<VM> page);
  void OnAdjustCouplingClosed();

  ShaftProgramContext const m_Context;
  std::unique_ptr<PreparePageVM> m_PrepareVM;

  std::unique_ptr<MeasurementPageVM> m_MeasurementVM;

  std::unique_ptr<ResultPageVM> m_ResultVM;
  std::unique_ptr<AdjustPageViewModel> m_AdjustViewModel;
  // The same view model each time the popup opens: the last popup may still fade out when the next one opens.
  QScopedPointer<ViewModelBase, QScopedPointerDeleteLater> m_AdjustCouplingDialog;
  Subscription m_AdjustCouplingOpen;

  std::unique_ptr<GenericReportPageVM> m_ReportVM;

  // A page that is created each time it is shown. Deleted later: its view must be destroyed first.
  std::unique_ptr<VM, QScopedPointerDeleteLater> m_TemporaryPage;
  ResolutionLoweredDialogNotifier m_ResolutionLowered;
  ShaftSuperState m_State = ShaftSuperState::Prepare;
  ShaftSuperState m_PreviousState = ShaftSuperState::Prepare;
  bool m_AdjustCouplingActive = false;
  WorkflowTask* m_MeasureTask = nullptr;
  WorkflowTask* m_AdjustTask = nullptr;
  Subscription m_SetupChangedInPrepare;
  std::vector<Subscription> m_Events;
};

}  // namespace Kavrel::Orvo::Shaft
