#pragma once

#include "platform/Routine.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/trend/TremoraMeasurementModel.h"
#include "programs/trend/graphs/TremoraPlotModel.h"

namespace Kavrel::Orvo::Tremora {

// The offset graph and the angle graph of the records, for the measurement page and the report. They follow a running
// recording by themselves.
class TremoraGraphs {
 public:
  TremoraGraphs(ApplicationServices const& services, TremoraDataModel& dataModel, TremoraMeasurementModel& model);

  // Draws the stored records over several frames, so that the window stays responsive.
  void ReDrawStoredGraph();
  void StopRedraw() { m_Routines.StopAll(); }
  // Draws them at once, unless the graphs show them already.
  void QuickLoadGraphs();

  TremoraPlotModel OffsetModel, AngleModel;

 private:
  void Clear();
  void Add(IOffsetAngle const& point);
  void Invalidate();
  void FitXAxis();
  void EndRecording();
  Routine DrawInSlices();

  Clock const& m_Clock;
  TremoraDataModel const& m_DataModel;
  TremoraMeasurementModel const& m_Model;
  QDateTime m_Start;  // of the time axis
  bool m_IsStale = true;
  std::vector<Subscription> m_Events;
  Routines m_Routines;
};

}  // namespace Kavrel::Orvo::Tremora
