#pragma once

#include "gui/controls/devices/FilterSelectionVM.h"
#include "gui/controls/devices/LiveDeviceSlotVM.h"
#include "programs/framework/DoubleTapGuard.h"
#include "programs/indexing/LaserIndexDialogs.h"
#include "programs/indexing/LaserIndexMeasurementModel.h"
#include "scene/Scene.h"

namespace Kavrel::Orvo::Indexing {

// One run of the indexing, and its only page. OnEnter starts it; OnExit ends it for good.
class LaserIndexVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Indexing/LaserIndex.qml")
  // Which axis is indexed or verified, and the instruction of the step.
  NOTIFIED_READONLY(QString, Phase)
  NOTIFIED_READONLY(QString, Message)
  NOTIFIED_READONLY(bool, CanProceed)
  NOTIFIED_READONLY(bool, CanBack)
  NOTIFIED_READONLY(bool, DeviceDisconnected)
  NOTIFIED_READONLY(QString, CallingProgramName)
  NOTIFIED_READONLY(QString, ExitIcon)
  Q_PROPERTY(Kavrel::Orvo::LiveDeviceSlotVM* LaserSlotVM READ LaserSlotVM CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::LiveDeviceSlotVM* DetectorSlotVM READ DetectorSlotVM CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::FilterSelectionVM* Filter READ Filter CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::Scene* Scene READ GetScene CONSTANT)

  COMMAND(ProceedCommand, [this] { m_IsProceeding |= m_DoubleTap.Accepts(); })
  COMMAND(BackCommand, [this] { Fsm.Fire(LaserIndexFSMEvent::Back); })
  COMMAND(ExitCommand, [this] { Exit(); })
  COMMAND(HelpCommand, [this] { ShowHelp(); })
  COMMAND(DeviceList, [this] { ShowDetectors(); })

 public:
  LaserIndexVM(ApplicationServices const& services, LaserIndexOffsets& offsets, ProgramType callingProgram,
               std::int32_t laserSerial, ILaserSettingsStorage& laserSettings);

  void OnEnter() override;
  void OnExit() override;

  LiveDeviceSlotVM* LaserSlotVM() { return &m_LaserSlotVM; }
  LiveDeviceSlotVM* DetectorSlotVM() { return &m_DetectorSlotVM; }
  FilterSelectionVM* Filter() { return &m_Filter; }
  Scene* GetScene() { return &m_Scene; }

  LaserIndexMeasurementModel MeasurementModel;
  LaserIndexFSM Fsm;

 private:
  void EnterState(LaserIndexFSMState state);
  void UpdateButtons();
  void UpdateScene();
  bool MustWait();
  void Exit();
  void ShowHelp();
  void ShowDetectors();

  ApplicationServices const& m_Services;
  LaserIndexDialogs m_Dialogs;
  LiveDeviceSlotVM m_LaserSlotVM, m_DetectorSlotVM;
  FilterSelectionVM m_Filter;
  Scene m_Scene;
  LaserIndexStep const* m_Step = nullptr;  // the latest one, also while a device is missing
  double m_StepStart = 0;
  DoubleTapGuard m_DoubleTap;
  bool m_IsProceeding = false;  // in the next frame, or once the detector's radio no longer pauses
  double m_PauseEnd = -1;
  int const m_CallerFilterLevel;
};

}  // namespace Kavrel::Orvo::Indexing
