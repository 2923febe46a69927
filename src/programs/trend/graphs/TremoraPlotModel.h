#pragma once

#include <QDateTime>

#include "foundation/units/UnitAndResolutionHandler.h"
#include "gui/plot/PlotVM.h"
#include "programs/trend/graphs/DataDecimator.h"

namespace Kavrel::Orvo {
class Lexicon;
}

namespace Kavrel::Orvo::Tremora {

// The offset or the angle over time. H and V are each a band between the smallest and the largest value of the records
// in one point. A band never has more than 64 points, however long the recording is.
class TremoraPlotModel : public PlotVM {
 public:
  // Around the plot area, in view units. Both graphs and their markers line up by these.
  static constexpr double YAXIS_ANNOTATION_WIDTH = 70, TOP_MARGIN = 30, BOTTOM_MARGIN = 35;
  // The records that the time axis spans at first.
  static constexpr int START_X_SIZE = 60;

  // The quantity is Length or Angle.
  TremoraPlotModel(Quantity quantity, UnitAndResolutionHandler const& units, Lexicon const& texts);

  // `interval` is the seconds between records.
  void Clear(QDateTime const& startDate, double interval);
  // The next record, in system units; NaN leaves a gap. The caller invalidates the plot.
  void AddPoint(double vertical, double horizontal);
  // The records added since clearing.
  int Points() const { return m_Points; }

  // Ends the time axis at the last record.
  void FitXAxis();
  // Prepares the empty graph for that many records, more than START_X_SIZE.
  void FitXAxis(int size);

 private:
  PlotAxis& YAxis() { return Model.Axes[0]; }
  PlotAxis& XAxis() { return Model.Axes[1]; }
  double TimeOf(double record) const { return m_Start + record * m_Interval; }
  void SetTimeStep(double days);
  void CreateDecimators(int foldWidth);

  Quantity const m_Quantity;
  UnitAndResolutionHandler const& m_Units;
  Lexicon const& m_Texts;
  double m_Start = 0, m_Interval = 0;       // days
  std::vector<DataDecimator> m_Decimators;  // minimum and maximum of H, then of V
  int m_Span = START_X_SIZE;                // records; beyond it the points are halved
  int m_Points = 0;
};

}  // namespace Kavrel::Orvo::Tremora
