#pragma once

#include "programs/framework/ProgramBase.h"
#include "programs/geometry/pages/MeasurementPageVM.h"
#include "programs/geometry/pages/PreparePageVM.h"
#include "programs/geometry/pages/ResultPageVM.h"
#include "programs/geometry/scene/GeoBaseSceneFSM.h"

namespace Kavrel::Orvo::GeoBase {

// Measures the flatness of a grid of points or the twist of a foundation, by the type of the open measurement.
class GeoBaseProgram : public ProgramBase {
  Q_OBJECT

 public:
  explicit GeoBaseProgram(ApplicationServices const& services);
  ~GeoBaseProgram() override;

  QString ProgramName() const override { return "GeoBaseProgram"; }
  bool TemplateIsAvailable() const override { return true; }
  bool CanFinalize() const override {
    return MeasurementModel.AllPointsMeasured() && MeasurementModel.ReferenceModel.CanShowResult(true);
  }
  QString CanNotFinalizeText() const override;
  void Start() override { Fsm.Start(GeoBaseFSMState::Running); }
  void Unlock() override {
    ProgramBase::Unlock();
    DataModel.RestoreSections();  // now without marks of earlier values
  }

  GeoBaseDataModel DataModel;
  GeoBaseMeasurementModel MeasurementModel;
  GeoBaseFSM Fsm;
  GeoBaseSceneFSM SceneFSM;

 private:
  GeoBaseContext const m_Context;

 public:
  PreparePageVM PrepareVM{m_Context};
  MeasurementPageVM MeasurementVM{m_Context};
  ResultPageVM ResultVM{m_Context};

 private:
  BaseDataModel& Data() override { return DataModel; }
  void OnPrepare() override;
  void OnExiting() override;
  void ConfigureDeviceSlots();
  void OnStateEntered(GeoBaseFSMState state);

  std::unique_ptr<GenericReportPageVM> const m_ReportVM;
  std::vector<Subscription> m_Events;
};

}  // namespace Kavrel::Orvo::GeoBase
