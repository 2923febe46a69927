#pragma once

#include "programs/framework/ProgramBase.h"
#include "programs/indexing/LaserIndexing.h"
#include "programs/straightness/StraightnessContext.h"
#include "programs/straightness/model/DetectorZero.h"

namespace Kavrel::Orvo::Straightness {

// Measures points along a line with a laser and a detector, or the centres of a row of bores.
class StraightnessProgram : public ProgramBase {
  Q_OBJECT

 public:
  static constexpr char const* MODULE = "StraightnessProgram";

  explicit StraightnessProgram(ApplicationServices const& services);
  ~StraightnessProgram() override;

  QString ProgramName() const override { return MODULE; }
  bool CanFinalize() const override { return MeasurementLogic.CurrentData().MeasuredCount > 1; }
  QString CanNotFinalizeText() const override;
  void Lock(QString const& qr, std::function<void(std::exception_ptr)> const& ended = {}) override;
  void Unlock() override;
  void Start() override { Fsm.StartFSM(DataModel.IsLocked(), DataModel.HasReadings()); }

  StraightnessConfigurationManager Configuration;
  StraightnessDataModel DataModel;
  StraightnessToleranceService ToleranceService;
  StraightnessMeasurementLogic MeasurementLogic;
  LaserSettingsService LaserSettings;
  StraightnessFSM Fsm;
  Indexing::LaserIndexing LaserIndexing;

 private:
  struct Pages;

  void OnPrepare() override;
  void OnExiting() override;
  BaseDataModel& Data() override { return DataModel; }
  void OnLockedChanged() override;
  void ConfigureDevices();
  void OnDeviceSelected(DeviceSlot const& slot);
  void OpenLaserCalibrationModule(IDevice const& laser);
  void OnBackFromLaserIndexing();
  void OnSettingChanged(QLatin1StringView name);
  void UpdateWorkflow();
  void OnStateEntered(StraightnessFSMState state);

  StraightnessContext const m_Context;
  std::unique_ptr<Pages> const m_Pages;
  DetectorZero m_Zero;
  WorkflowTask *m_DistanceTask = nullptr, *m_ConnectTask = nullptr, *m_MeasureTask = nullptr;
  std::vector<Subscription> m_Events, m_SlotEvents;
};

}  // namespace Kavrel::Orvo::Straightness
