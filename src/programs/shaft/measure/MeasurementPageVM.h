#pragma once

#include "devices/bus/catalogue/PsdMode.h"
#include "gui/controls/targets/ITargetOffsetProvider.h"
#include "gui/dialogs/NextStep.h"
#include "gui/dialogs/messages/MessageAreaVM.h"
#include "programs/framework/DoubleTapGuard.h"
#include "programs/framework/dialogs/ProgressPopup.h"
#include "programs/shaft/ShaftProgramContext.h"
#include "programs/shaft/measure/MethodVM.h"
#include "programs/shaft/measure/QuickTableVM.h"
#include "programs/shaft/model/measuring/SteadyAngle.h"

Q_MOC_INCLUDE("gui/controls/devices/FilterSelectionVM.h")
Q_MOC_INCLUDE("gui/controls/targets/DetectorPairVM.h")
Q_MOC_INCLUDE("programs/shaft/scene/ShaftSceneFSM.h")

namespace Kavrel::Orvo::Shaft {

class MeasurementQuestions;
class ShaftMeasurementInstanceHandler;

// The page on which a coupling is measured. The instance handler does the measuring; the properties here read it, and
// StateChanged makes views read them again. The laser targets show the spots relative to the first value.
class MeasurementPageVM : public ViewModelBase, public IMessager, public ITargetOffsetProvider {
  Q_OBJECT
  VIEW("Orvo/Shaft/MeasurementPage.qml")
  Q_PROPERTY(Kavrel::Orvo::Shaft::ShaftSceneFSM* Scene READ Scene CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::DetectorPairVM* Detectors READ Detectors CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::FilterSelectionVM* Filter READ Filter CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::Shaft::QuickTableVM* QuickTable READ GetQuickTable CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* AvailableMethods READ GetAvailableMethods CONSTANT)
  // The main button.
  Q_PROPERTY(Kavrel::Orvo::ButtonInfo* Next READ Next CONSTANT)
  NOTIFIED_READONLY(QString, Message)
  // Of the S detector, as "9 o'clock"; empty without an angle.
  NOTIFIED_READONLY(QString, ClockPosition)
  // A value is to be taken at a clock position, and the detectors are elsewhere.
  NOTIFIED_READONLY(bool, IsOutOfPosition)

  Q_PROPERTY(bool IsHorizontal READ IsHorizontal CONSTANT)
  Q_PROPERTY(bool IsMirrored READ IsMirrored NOTIFY StateChanged)
  Q_PROPERTY(bool IsDeveloperMode READ IsDeveloperMode NOTIFY StateChanged)
  Q_PROPERTY(bool IsManualMode READ IsManualMode NOTIFY StateChanged)
  Q_PROPERTY(bool IsSweepMethod READ IsSweepMethod NOTIFY StateChanged)
  Q_PROPERTY(bool Acquiring READ Acquiring NOTIFY StateChanged)
  // The current measurement takes no more values.
  Q_PROPERTY(bool IsDone READ IsDone NOTIFY StateChanged)
  Q_PROPERTY(bool ThermalCompensationIsEnabled READ ThermalCompensationIsEnabled NOTIFY StateChanged)
  Q_PROPERTY(int CouplingCount READ CouplingCount NOTIFY StateChanged)
  Q_PROPERTY(int CurrentCouplingIndex READ CurrentCouplingIndex NOTIFY StateChanged)
  Q_PROPERTY(QString CouplingRelativeFirstMachineName READ CouplingRelativeFirstMachineName NOTIFY StateChanged)
  Q_PROPERTY(QString CouplingRelativeSecondMachineName READ CouplingRelativeSecondMachineName NOTIFY StateChanged)

  COMMAND(
      TakeValueCommand, [this] { TakeValue(); }, [this] { return CanTakeValue(); })
  COMMAND(
      RemoveValueCommand, [this] { RemoveValue(); }, [this] { return CanRemoveValue(); })
  COMMAND(AbortCommand, [this] { Abort(); })
  // The parameter is a MethodVM.
  COMMAND(
      ChangeMeasurementMethodCommand, [this](QVariant const& entry) { ChooseMethod(entry.value<MethodVM*>()); },
      [this](QVariant const&) { return CanChangeMeasurementMethodValue(); })
  COMMAND(
      NewMeasurementCommand, [this] { NewMeasurement(); }, [this] { return CanStartNewMeasurement(); })
  COMMAND(
      SelectPreviousCouplingCommand, [this] { SelectCoupling(-1); }, [this] { return CanSelectCoupling(-1); })
  COMMAND(
      SelectNextCouplingCommand, [this] { SelectCoupling(1); }, [this] { return CanSelectCoupling(1); })
  COMMAND(
      ContinueCommand, [this] { Continue(); }, [this] { return LeadsToNextCoupling(); })
  COMMAND(
      StartSoftfootCommand, [this] { StartSoftfoot(); }, [this] { return CanMeasureSoftfoot(); })
  COMMAND(OpenManualEntryDialog, [this] { OpenManualEntry(); })
  COMMAND(
      ZeroInclometerCommand, [this] { ZeroInclinometer(); }, [this] { return IsZeroInclinometerEnabled(); })
  COMMAND(PrepareCommand, [this] { m_Context.Program.SendEvent(ShaftFSMEvent::Prepare); })
  COMMAND(ShowResultCommand, [this] { m_Context.Program.SendEvent(ShaftFSMEvent::Result); })
  // For developers. The parameter is the number of a PsdMode.
  COMMAND(SetSMode, [this](QVariant const& mode) { SetMode(true, mode); })
  COMMAND(SetMMode, [this](QVariant const& mode) { SetMode(false, mode); })

 public:
  explicit MeasurementPageVM(ShaftProgramContext const& context);
  ~MeasurementPageVM() override;

  void OnEnter() override;
  void OnExit() override;
  double GetOffset(std::int32_t serialNumber, QString const& property) const override;

  bool IsHorizontal() const;
  bool IsMirrored() const;
  bool IsDeveloperMode() const;
  bool IsManualMode() const;
  bool IsSweepMethod() const;
  bool Acquiring() const;
  bool IsDone() const;
  bool HasCompleteMeasurement() const;
  // The current measurement is done, and another coupling has none yet.
  bool LeadsToNextCoupling() const;
  ButtonInfo* Next() { return &m_Next; }
  bool ThermalCompensationIsEnabled() const;
  int CouplingCount() const;
  int CurrentCouplingIndex() const;
  QString CouplingRelativeFirstMachineName() const { return MachineName(0); }
  QString CouplingRelativeSecondMachineName() const { return MachineName(1); }

  ObjectListModel<MethodVM> AvailableMethods;
  QuickTableVM QuickTable;
  Q_SIGNAL void StateChanged();

 private:
  // The kind of detectors for which the method was last preselected.
  enum class DetectorMode { Unknown, Line, Point };

  ShaftSceneFSM* Scene() const { return &m_Context.Scene; }
  DetectorPairVM* Detectors() const { return &m_Context.DetectorVM; }
  FilterSelectionVM* Filter() const { return &m_Context.FilterSelection; }
  QuickTableVM* GetQuickTable() { return &QuickTable; }
  ObjectListModelBase* GetAvailableMethods() { return &AvailableMethods; }

  // A detector is missing or wrong.
  bool NeedsDevices() const;
  // The current coupling lacks a distance, without which it has no result.
  bool NeedsDistances() const;
  bool CanTakeValue() const;
  bool CanRemoveValue() const;
  bool CanStartNewMeasurement() const;
  bool CanChangeMeasurementMethodValue() const;
  bool CanSelectCoupling(int step) const;
  // To the next one that must be measured, or 0.
  int StepToNextCoupling() const;
  bool CanMeasureSoftfoot() const;
  bool IsZeroInclinometerEnabled() const;
  QString MachineName(int side) const;

  void TakeValue();
  void RemoveValue();
  void Abort();
  void SelectCoupling(int step);
  void Continue();
  void StartSoftfoot();
  void ZeroInclinometer();
  void SetMode(bool s, QVariant const& parameter);

  void OnValuesChanged();
  void Update();
  NextStep FindNext();
  QString FindMessage() const;
  QString FindWrongValue() const;
  QString FindMeasuringStep() const;
  bool AreUnitsPerhapsMountedAgain() const;
  bool AreUnitsPerhapsElsewhere() const;
  QString FindClockMessage() const;
  void ReadAngle();
  double ShaftAngle() const;
  // By so many degrees or more from where that value of a 9-12-3 measurement is taken.
  bool IsAwayFrom(int value, double angle, double limit) const;
  void UpdateClockPosition();
  void UpdateAcquiringProgress();

  // MeasurementPageMethods.cpp
  void UpdateAvailableMethods(bool manualModeEnabled);
  void SwitchMethod(MeasurementMethod method);
  void ChooseMethod(MethodVM const* entry);
  bool HasManualEntry() const;
  void NewMeasurement();
  void OpenManualEntry();

  ShaftProgramContext const& m_Context;
  ShaftDataModel& m_Model;
  ShaftMeasurementInstanceHandler& m_Handler;
  ButtonInfo m_Next;
  SteadyAngle m_Angle;  // of the S detector
  DetectorMode m_Mode = DetectorMode::Unknown;
  std::unique_ptr<MeasurementQuestions> m_Questions;
  ProgressPopup m_Progress;
  DoubleTapGuard m_DoubleTap;
  // While its popup is open.
  QPointer<ViewModelBase> m_ManualEntryVM;
  Subscription m_ManualEntryAccepted;
};

}  // namespace Kavrel::Orvo::Shaft
