#pragma once

#include "programs/shaft/graph/MachineTrainPlotModel.h"
#include "programs/shaft/graph/TrainGraphOptions.h"
#include "programs/shaft/model/ShaftCalcContext.h"

namespace Kavrel::Orvo::Shaft {

// Fills the plot of one direction with the machines and couplings of a calculation. Used once.
class TrainGraphBuilder {
 public:
  TrainGraphBuilder(ShaftCalcContext const& context, TrainGraphOptions const& options, MachineTrainPlotModel& plot);

  // There is something to draw: the first coupling is measured, and the distances of its second machine are known.
  static bool HasFullResult(ShaftCalcContext const& context);
  static bool IsFirstMeasured(ShaftCalcContext const& context);
  // `extremes` are those of the last fresh fit of the y axis; a fresh fit replaces them.
  void SetFullResult(bool isSplit, ValueRange& extremes);

 private:
  // The shadow is the value without the simulated moves.
  struct Point {
    double X, Y, Shadow;
  };

  Point PointOf(TrainFoot const& foot) const;
  Point PointOf(ShaftEnd const& end) const;
  // Null unless the coupling exists, is calculated and is measured.
  TrainCoupling const* Measured(int coupling) const;
  bool IsKnown(int machine) const;
  double PlaceholderLength() const;

  void AddSeries(std::vector<Point> const& points, int selectedFoot, bool unknown);
  // Of the series at this index and its shadow.
  void SetEnd(std::size_t index, PointVisualization MachineTrainSeries::*end, PointVisualization value);
  void AddKnownMachine(int index);
  void AddMachinesAndCouplings();
  void AddStatusIcons();
  void AddBadges();
  void Include(Point const& point);
  void FitAxes(bool isSplit, ValueRange& extremes);

  ShaftCalcContext const& m_Context;
  TrainGraphOptions const& m_Options;
  MachineTrainPlotModel& m_Plot;
  Direction const m_Direction;
  // The machines shown: the first one, and the one behind the last.
  int const m_First, m_End;
  ValueRange m_Range;  // system units, not mirrored
};

}  // namespace Kavrel::Orvo::Shaft
