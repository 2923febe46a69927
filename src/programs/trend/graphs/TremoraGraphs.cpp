/*
 * Feeds the records to two plot models in step, either one by one as they are recorded or again
 * from the stored list. Both ways begin with Clear, which takes the start and interval of the time
 * axis from the data model. Stored records are drawn at once by QuickLoadGraphs or in slices by a
 * routine, and FitXAxis then ends the axis at the last record.
 */
#include "programs/trend/graphs/TremoraGraphs.h"

namespace Kavrel::Orvo::Tremora {

TremoraGraphs::TremoraGraphs(ApplicationServices const& services, TremoraDataModel& dataModel,
                             TremoraMeasurementModel& model)
    : OffsetModel(Quantity::Length, services.Units, services.Lexicon),
      AngleModel(Quantity::Angle, services.Units, services.Lexicon),
      m_Clock(services.Time),
      m_DataModel(dataModel),
      m_Model(model),
      m_Routines(services.Frames) {
  m_Events.push_back(model.GraphDataAdded.Subscribe([this](IOffsetAngle const& point) {
    if (m_DataModel.XAxisMax() == 1) Clear();  // the time axis begins with the first record
    Add(point);
    Invalidate();
  }));
  m_Events.push_back(dataModel.SubscribePropertyChanged(
      "AutoRecord", [this] { m_DataModel.AutoRecord() ? Clear() : EndRecording(); }));
  // The plot models keep converted numbers, so a new unit can't reach the points already drawn.
  // The flag makes the next QuickLoadGraphs build them again.
  auto const markStale = [this] { m_IsStale = true; };
  for (char const* const name : {"SM", "SC"}) m_Events.push_back(dataModel.SubscribePropertyChanged(name, markStale));
  m_Events.push_back(services.Units.UnitAndResolutionSettingsUpdated.Subscribe(markStale));
}

void TremoraGraphs::Clear() {
  // A redraw still in progress would go on adding its records to the emptied graphs.
  StopRedraw();
  m_Start = m_DataModel.MeasurementStartDate();
  for (auto* const graph : {&OffsetModel, &AngleModel}) graph->Clear(m_Start, m_DataModel.UsedInterval());
  m_IsStale = false;
}

void TremoraGraphs::Add(IOffsetAngle const& point) {
  OffsetModel.AddPoint(point.VerticalOffset(), point.HorizontalOffset());
  AngleModel.AddPoint(point.VerticalAngle(), point.HorizontalAngle());
}

void TremoraGraphs::Invalidate() {
  for (auto* const graph : {&OffsetModel, &AngleModel}) graph->InvalidatePlot();
}

void TremoraGraphs::FitXAxis() {
  for (auto* const graph : {&OffsetModel, &AngleModel}) graph->FitXAxis();
}

void TremoraGraphs::EndRecording() {
  // The start is corrected when the clock was set meanwhile.
  m_DataModel.MeasurementStartDate() == m_Start ? FitXAxis() : ReDrawStoredGraph();
}

void TremoraGraphs::QuickLoadGraphs() {
  // A redraw that is still in progress has fewer points than records, so it is not taken for a
  // finished graph.
  if (!m_IsStale && OffsetModel.Points() == m_DataModel.XAxisMax()) return;
  Clear();
  m_Model.GraphPointsFrom(0, [this](IOffsetAngle const& point) { return Add(point), true; });
  FitXAxis();
}

void TremoraGraphs::ReDrawStoredGraph() {
  Clear();
  int const count = m_DataModel.XAxisMax();
  // Setting the fold width and the axis for all records beforehand keeps the points from being
  // halved, and the axis from jumping, during the redraw.
  if (count > TremoraPlotModel::START_X_SIZE) {
    for (auto* const graph : {&OffsetModel, &AngleModel}) graph->FitXAxis(count);
  }
  if (count > 0) m_Routines.Start(DrawInSlices());
}

Routine TremoraGraphs::DrawInSlices() {
  constexpr double SliceTime = 0.029;  // s
  int const count = m_DataModel.XAxisMax();
  for (int next = 0, shown = 0;;) {
    double const end = m_Clock.Seconds() + SliceTime;
    int const before = next;
    m_Model.GraphPointsFrom(next, [&](IOffsetAngle const& point) {
      Add(point);
      // The time is checked after adding, so even a late frame gets one record further.
      return ++next < count && m_Clock.Seconds() <= end;
    });
    // A pass that delivered no record ends the loop, which would otherwise wait for the missing
    // ones forever.
    if (next == count || next == before) break;
    // Repaints only after more than a tenth of the records: with 1000, once over 100 are new.
    if (next - shown > count / 10) {
      shown = next;
      Invalidate();
    }
    co_await NextFrame();
  }
  FitXAxis();
}

}  // namespace Kavrel::Orvo::Tremora
