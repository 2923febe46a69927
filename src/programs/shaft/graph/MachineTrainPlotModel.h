#pragma once

#include <map>

#include "gui/plot/model/PlotModel.h"
#include "programs/shaft/graph/CouplingAnnotations.h"
#include "programs/shaft/graph/MachineTrainSeries.h"

namespace Kavrel::Orvo {
class UnitAndResolutionHandler;
}

namespace Kavrel::Orvo::Shaft {

// One direction of the train graph. It is filled once; a copy of its PlotModel is then shown.
// x is the distance along the train in mm, y the value in the user's unit.
class MachineTrainPlotModel : public PlotModel {
 public:
  // The least half-range of the y axis, in the user's unit.
  static constexpr double MetricMinYAxis = 0.5, ImperialMinYAxis = 5;

  struct BadgeColors {
    QColor Background, Text;
  };

  MachineTrainPlotModel(UnitAndResolutionHandler const& units, bool isHorizontal, int machineStartIndex = 0);
  MachineTrainPlotModel(MachineTrainPlotModel const&) = delete;

  bool const IsHorizontal;
  // The index in the train of the first machine shown.
  int const MachineStartIndex;
  // Machines and couplings in turn: series 2i is the i-th machine shown, 2i + 1 the coupling to its right.
  std::vector<MachineTrainSeries*> NormalMachines, ShadowMachines;
  PlotAxis& XAxis() { return Axes[0]; }
  PlotAxis& YAxis() { return Axes[1]; }

  // At least one point, in system units. The inner points are put on the line between the ends.
  // The y of an unknown series is drawn as it is.
  MachineTrainSeries& AddMachine(std::span<QPointF const> points, bool isMirrored, int selectedFoot, bool unknown,
                                 bool shadow);
  // From mm to the user's unit, with two decimals.
  double Round(double value) const;
  double ProcessPointY(double y, bool isMirrored) const { return isMirrored && IsHorizontal ? -Round(y) : Round(y); }

  // These take an index of NormalMachines, and do nothing for one that has no such series.
  void SetCouplingIconAnnotation(QString const& icon, int coupling, double height, double width);
  void SetMachineUnknownAnnotation(int machine);
  // `colors` has an entry for each coupling of the whole train.
  void SetCouplingNumberAnnotation(int index, std::span<BadgeColors const> colors);
  void SetCouplingSelectionMark(int coupling, QColor color);
  // Badges and bands of all couplings. `selected` counts the couplings of the whole train.
  void AddCouplingAnnotations(int selected, std::span<BadgeColors const> colors);

  void FitXAxis(bool isMirrored);
  // In system units. Returns false when the values still fit the axis of the previous extremes (NaN: none).
  bool FitYAxis(double max, double min, bool isSplit, double previousMax, double previousMin);

 private:
  void EnsureCorrectCouplingDistances();
  void SetYAxisBounds(double max, double min, double range, bool isSplit);
  double ConvertToUserUnits(double value) const;
  bool IsBetweenMachines(int index) const { return index >= 0 && index < std::ssize(NormalMachines) - 1; }
  CouplingPlacement PlacementAt(int coupling, AnnotationAlignment alignment) const;

  UnitAndResolutionHandler const& m_Units;
  // By the index of the coupling's series. Where its next status icon begins, in screen units below the coupling.
  std::map<int, double> m_StatusIconsEnd;
  std::map<int, CouplingTemplateAnnotation*> m_NumberAnnotations;
  std::map<int, RectangleAnnotation*> m_SelectionAnnotations;
};

// Halves go to the even neighbour.
inline double RoundToHundredths(double value) { return std::nearbyint(value * 100) / 100; }

}  // namespace Kavrel::Orvo::Shaft
