/*
 * Fills the details popups of the three methods. The constructors register the graphs with
 * AddGraph and end with Refresh, which the base calls again when the quality changes. A sweep
 * draws its graphs once and refreshes only its figures, while the other two also reload the values
 * and redraw the graphs that depend on them. The figures appear in the order in which they are
 * passed to ShowQuality, followed by the total.
 */
#include "programs/shaft/details/MethodDetails.h"

#include "configuration/SettingsManager.h"
#include "persistence/session/SessionManager.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/shaft/details/DetailGraphs.h"
#include "programs/shaft/model/ShaftMeasurementInstance.h"

namespace Kavrel::Orvo::Shaft {

SweepDetailsViewVm::SweepDetailsViewVm(ApplicationServices const& services, MeasurementDetails const& details)
    : MeasurementDetailsVM(services, details, "SweepDetails_Title") {
  // The zero of the inclinometer is fixed when the graphs object is made. It has to be the one
  // that belongs to the fit, since the fitted curves are calculated over the inclinations less
  // this zero.
  DetailGraphs const graphs(services.Units, services.Lexicon,
                            details.Item->Quality().SweepQualityProvider().ZeroInclinometer);
  ValuePairs const values = details.Item->ActiveValuesCollection();
  OffsetAnglePosition const fit = details.Item->Quality().OffsetAngle().Position_Ychannel();
  // Drawn here and not in Refresh, so later changes of quality leave these five graphs as they
  // are.
  FittingDiffModel.Show(graphs.Residuals(values, fit));
  SpeedModel.Show(graphs.Speed(values));
  FittingModel.Show(graphs.SweepFit(values, fit));
  // The pointer to member selects the reading that is drawn: Y here, the inclination in the next
  // graph.
  PSDOverTimeModel.Show(graphs.OverTime(values, &DetectorValue::Y));
  IncOverTimeModel.Show(graphs.OverTime(values, &DetectorValue::Incl));
  AddGraph("Details_Graph_Error", FittingDiffModel);
  AddGraph("Details_Graph_Speed", SpeedModel);
  AddGraph("Details_Graph_Fit", FittingModel);
  AddGraph("Details_Graph_Readings", PSDOverTimeModel);
  AddGraph("Details_Graph_Rotation", IncOverTimeModel);
  // The first fill of the figures. During construction the call reaches the override of this
  // class, and the graph members already exist.
  Refresh(*details.Item);
}

bool SweepDetailsViewVm::IsDev() const { return m_Services.Sessions.IsDeveloperMode() || m_Services.Settings.IsBeta(); }

void SweepDetailsViewVm::Refresh(ShaftMeasurementInstance const& item) {
  // Stays empty outside developer and beta mode, so that ShowQuality leaves out the row for the
  // speed.
  std::optional<double> valuesPerSecond;
  if (IsDev()) {
    auto const& values = item.ValuesCollection().Values();
    // An empty collection has no front or back, so it must be checked first.
    double const seconds = values.empty() ? NAN : SecondsBetween(values.front(), values.back());
    // 600 values over 30 seconds give 20 values per second. The comparison is false for NaN as
    // well as for zero, so a missing time stamp or a single instant gives NaN instead of a
    // division by zero.
    valuesPerSecond = seconds > 0 ? static_cast<double>(values.size()) / seconds : NAN;
  }
  SweepFigureOfMerit const& sweep = item.Quality().SweepQualityProvider();
  ShowQuality(item,
              {{"SweepDetails_Quality_RotationAngle", sweep.RotationAngleQuality()},
               {"SweepDetails_Quality_AcquiredAccuracy", sweep.AcquiredAccuracyQuality()},
               {"SweepDetails_Quality_TemperatureStability", sweep.TemperatureQuality()},
               {"SweepDetails_Quality_RotationSpeedAndEvenness", sweep.SpeedAndEvennessQuality()},
               {"SweepDetails_Quality_RotationDirection", sweep.RotationDirectionQuality()}},
              valuesPerSecond);
}

UncoupledSweepDetailsViewVm::UncoupledSweepDetailsViewVm(ApplicationServices const& services,
                                                         MeasurementDetails const& details)
    : MeasurementDetailsVM(services, details, "UncoupledSweepDetails_Title",
                           "UncoupledSweepDetails_Values_CannotRemove_Body") {
  // The graph is a member of this class and exists only after the base has been constructed, so it
  // is registered here. It is still without data until Refresh draws it.
  AddGraph("Details_Graph_Error", FittingDiffModel);
  Refresh(*details.Item);
}

void UncoupledSweepDetailsViewVm::Refresh(ShaftMeasurementInstance const& item) {
  ShaftQualityModel const& quality = item.Quality();
  // Removing a value changes the errors, so the list and the graph are made anew at each refresh
  // and not just the figures.
  ShowErrors(FittingDiffModel);
  ShowQuality(item, {{"MultiPointDetails_StatisticalFigureOfMerit", quality.StatisticalFigureOfMerit()},
                     {"MultiPointDetails_ReliabilityFigureOfMerit", quality.ReliabilityFigureOfMerit()},
                     {"MultiPointDetails_TemperatureFigureOfMerit", quality.TemperatureFigureOfMerit()},
                     {"MultiPointDetails_OrderFigureOfMerit", quality.OrderFigureOfMerit()},
                     {"UncoupledSweepDetails_SampleCountFigureOfMerit", quality.UncoupledSweepStability()},
                     {"UncoupledSweepDetails_RotationEvennessFigureOfMerit", quality.RotationEvenness()}});
}

MultiPointDetailsViewVm::MultiPointDetailsViewVm(ApplicationServices const& services, MeasurementDetails const& details)
    : MeasurementDetailsVM(services, details, "MultiPointDetails_Title", "MultiPointDetails_Values_CannotRemove_Body") {
  AddGraph("Details_Graph_Error", FittingDiffModel);
  AddGraph("Details_Graph_Fit", FittingModel);
  if (details.Item->Method() == MeasurementMethod::Sweep) {
    AddGraph("Details_Graph_Rotation",
             SpeedModel.emplace(DetailGraphs::Rotation(details.Item->ValuesCollection().Values())));
  }
  Refresh(*details.Item);
}

void MultiPointDetailsViewVm::Refresh(ShaftMeasurementInstance const& item) {
  ShaftQualityModel const& quality = item.Quality();
  ShowErrors(FittingDiffModel);
  // A new graphs object for each refresh, because it keeps the zero it was constructed with. Zero,
  // values and fit are all read from the measurement as it is now, so the curves match the points.
  FittingModel.Show(DetailGraphs(m_Services.Units, m_Services.Lexicon, quality.SweepQualityProvider().ZeroInclinometer)
                        .MultiPointFit(item.ValuesCollection().Values(), quality.OffsetAngle().Position_Ychannel()));
  ShowQuality(item, {{"MultiPointDetails_StatisticalFigureOfMerit", quality.StatisticalFigureOfMerit()},
                     {"MultiPointDetails_ReliabilityFigureOfMerit", quality.ReliabilityFigureOfMerit()},
                     {"MultiPointDetails_TemperatureFigureOfMerit", quality.TemperatureFigureOfMerit()},
                     {"MultiPointDetails_OrderFigureOfMerit", quality.OrderFigureOfMerit()}});
}

}  // namespace Kavrel::Orvo::Shaft
