/*
 * Declares one view model for each method with a details popup. Each owns its graphs as members
 * and registers their addresses with the base, which also follows the measurement and calls the
 * private Refresh. The graphs therefore must not move or be replaced while the popup exists.
 */
#pragma once

#include "programs/shaft/details/MeasurementDetailsVM.h"

namespace Kavrel::Orvo::Shaft {

class SweepDetailsViewVm final : public MeasurementDetailsVM {
  Q_OBJECT

 public:
  SweepDetailsViewVm(ApplicationServices const& services, MeasurementDetails const& details);

  // Built once.
  PlotVM FittingModel, FittingDiffModel, SpeedModel, PSDOverTimeModel, IncOverTimeModel;
  // Developer or beta mode.
  bool IsDev() const;

 private:
  void Refresh(ShaftMeasurementInstance const& item) override;
};

class UncoupledSweepDetailsViewVm final : public MeasurementDetailsVM {
  Q_OBJECT

 public:
  UncoupledSweepDetailsViewVm(ApplicationServices const& services, MeasurementDetails const& details);

  // Redrawn by each Refresh.
  PlotVM FittingDiffModel;

 private:
  void Refresh(ShaftMeasurementInstance const& item) override;
};

class MultiPointDetailsViewVm final : public MeasurementDetailsVM {
  Q_OBJECT

 public:
  MultiPointDetailsViewVm(ApplicationServices const& services, MeasurementDetails const& details);

  // Both are redrawn by each Refresh, unlike the graphs of a sweep.
  PlotVM FittingModel, FittingDiffModel;
  // Only for a measurement that was recorded as a sweep.
  std::optional<PlotVM> SpeedModel;

 private:
  void Refresh(ShaftMeasurementInstance const& item) override;
};

}  // namespace Kavrel::Orvo::Shaft
