/*
 * Turns the machines in view into series, icons, badges and axis ranges of one plot. SetFullResult
 * adds the machines and couplings first, because the later steps address series by index, and fits
 * the axes last. A machine's series is followed by one for the coupling to its right, if there is
 * one, so machine i has the index 2 * (i - m_First). AddKnownMachine widens m_Range along the way,
 * and FitAxes adds the rest of the train.
 */
#include "programs/shaft/graph/TrainGraphBuilder.h"

#include "foundation/types/ColorConstants.h"
#include "programs/shaft/model/ShaftCoupling.h"

namespace Kavrel::Orvo::Shaft {

// m_End is computed from m_First, so m_First must stay declared before it. With FirstMachine 2 and
// MachineCount 3 in a train of 4 machines, m_End is 4 and two machines are shown.
TrainGraphBuilder::TrainGraphBuilder(ShaftCalcContext const& context, TrainGraphOptions const& options,
                                     MachineTrainPlotModel& plot)
    : m_Context(context),
      m_Options(options),
      m_Plot(plot),
      m_Direction(plot.IsHorizontal ? Direction::H : Direction::V),
      m_First(options.FirstMachine),
      m_End(std::min(m_First + options.MachineCount, static_cast<int>(context.Machines().size()))) {}

// The order matters: IsFirstMeasured rejects a train without couplings before Machines()[1] is
// read.
bool TrainGraphBuilder::HasFullResult(ShaftCalcContext const& context) {
  return IsFirstMeasured(context) && context.HasAllMachineDistances(context.Machines()[1], true);
}

bool TrainGraphBuilder::IsFirstMeasured(ShaftCalcContext const& context) {
  if (context.Couplings().empty()) return false;
  CalcContextCoupling const& first = context.Couplings().front();
  return first.Meta->DistancesOK() && first.Result && first.HasMeasurement();
}

void TrainGraphBuilder::SetFullResult(bool isSplit, ValueRange& extremes) {
  if (m_First >= m_End) return;
  AddMachinesAndCouplings();
  AddStatusIcons();
  using enum PointVisualization;
  auto const& series = m_Plot.NormalMachines;
  // A None set by AddMachinesAndCouplings, for a virtual foot or a ShortFlex coupling, must stay.
  // Otherwise the outermost point is a foot only at the real end of the train; elsewhere the shaft
  // goes on to a coupling.
  if (series.front()->FirstPointVisualization != None) {
    SetEnd(0, &MachineTrainSeries::FirstPointVisualization, m_First == 0 ? Foot : Coupling);
  }
  if (series.back()->LastPointVisualization != None) {
    SetEnd(series.size() - 1, &MachineTrainSeries::LastPointVisualization,
           m_End == std::ssize(m_Context.Machines()) ? Foot : Coupling);
  }
  AddBadges();
  FitAxes(isSplit, extremes);
}

TrainGraphBuilder::Point TrainGraphBuilder::PointOf(TrainFoot const& foot) const {
  double const value = foot.ValueReferenced(m_Direction);
  return {foot.Distance(), value, value - foot.SimulationOffset[m_Direction]};
}

TrainGraphBuilder::Point TrainGraphBuilder::PointOf(ShaftEnd const& end) const {
  return {end.Distance(), end.ValueReferenced(m_Direction), end.ValueUnSimulated(m_Direction)};
}

TrainCoupling const* TrainGraphBuilder::Measured(int coupling) const {
  auto const& couplings = m_Context.Couplings();
  // AddKnownMachine passes -1 for the first machine and the coupling count for the last; both give
  // null.
  bool const exists = coupling >= 0 && coupling < std::ssize(couplings);
  return exists && couplings[coupling].HasMeasurement() ? couplings[coupling].Result : nullptr;
}

bool TrainGraphBuilder::IsKnown(int index) const {
  // Machine 0 has no coupling before it to check. AddKnownMachine reads its Result at once, so
  // that must exist.
  if (index == 0) return true;
  auto const& couplings = m_Context.Couplings();
  CalcContextMachine const& machine = m_Context.Machines()[index];
  if (!machine.Result || !couplings[index - 1].Meta->DistancesOK() || !Measured(index - 1) ||
      !m_Context.HasAllMachineDistances(machine, false))
    return false;
  // A machine without feet between two couplings needs both of them.
  return machine.Meta->FeetCount() != 0 || index == std::ssize(couplings) ||
         (couplings[index].Meta->DistancesOK() && Measured(index) && m_Context.HasAllMachineDistances(machine, true));
}

// Estimates the length of one machine from the last one that has feet: if machine 2 has its last
// foot at 3000, the result is 1500. The max avoids a division by zero for machine 0.
double TrainGraphBuilder::PlaceholderLength() const {
  for (int i = static_cast<int>(m_Context.Machines().size()) - 1; i >= 0; --i) {
    TrainMachine const* const machine = m_Context.Machines()[i].Result;
    if (machine && !machine->Feet().empty()) return machine->Feet().back()->Distance() / std::max(1, i);
  }
  return 1;
}

void TrainGraphBuilder::AddSeries(std::vector<Point> const& points, int selectedFoot, bool unknown) {
  // Both kinds are added in the same call, so that SetEnd can use one index for the two lists.
  for (bool const shadow : {true, false}) {
    if (shadow && !m_Options.WithShadow) continue;
    std::vector<QPointF> line;
    for (Point const& point : points) line.emplace_back(point.X, shadow ? point.Shadow : point.Y);
    m_Plot.AddMachine(line, m_Options.IsMirrored, shadow ? -1 : selectedFoot, unknown, shadow);
  }
}

void TrainGraphBuilder::SetEnd(std::size_t index, PointVisualization MachineTrainSeries::*end,
                               PointVisualization value) {
  m_Plot.NormalMachines[index]->*end = value;
  if (m_Options.WithShadow) m_Plot.ShadowMachines[index]->*end = value;
}

void TrainGraphBuilder::AddKnownMachine(int index) {
  CalcContextMachine const& machine = m_Context.Machines()[index];
  auto const& feet = machine.Result->Feet();
  TrainFoot const* const virtualFoot = feet.empty() ? machine.Result->VirtualFoot().get() : nullptr;
  TrainCoupling const *const previous = Measured(index - 1), *const next = Measured(index);
  bool const isStartVirtual = !previous && virtualFoot;
  bool isEndVirtual = !next && virtualFoot;

  std::vector<Point> points;
  // The points must run along the train, from the previous coupling to the next, because Render
  // takes the inner ones for feet.
  if (previous) points.push_back(PointOf(previous->MovableShaftEnd));
  if (isStartVirtual) points.push_back(PointOf(*virtualFoot));
  for (auto const& foot : feet) points.push_back(PointOf(*foot));
  if (next) {
    points.push_back(PointOf(next->StationaryShaftEnd));
  } else if (isEndVirtual) {
    points.push_back(PointOf(*virtualFoot));
  } else if (index < std::ssize(m_Context.Couplings()) && !feet.empty()) {
    // The next coupling is not measured, so the machine's shaft end there is drawn on the line through its feet. With
    // one foot, the line goes through that foot and the shaft end at the previous coupling.
    double const toS = m_Context.DistanceFromLastFootToS(machine);
    // Feet at x 100 and 300 with y 1 and 2 and a toS of 100 give along = 1.5, so the shaft end is
    // at x 400 with y 2.5. Equal x values would divide by zero, so the height of the last foot is
    // used.
    Point const from = feet.size() > 1 ? PointOf(*feet.front()) : points.front(), to = points.back();
    // Without a distance (NaN) the last foot is repeated as the end of the line. The copy gets
    // None below, while the foot before it keeps its triangle.
    isEndVirtual = std::isnan(toS);
    double const along = isEndVirtual || to.X == from.X ? 1 : 1 + toS / (to.X - from.X);
    points.push_back(
        {isEndVirtual ? to.X : to.X + toS, std::lerp(from.Y, to.Y, along), std::lerp(from.Shadow, to.Shadow, along)});
  }
  for (Point const& point : points) Include(point);

  AddSeries(points, index == m_Options.SelectedFootMachine ? m_Options.SelectedFoot : -1, false);
  if (!isEndVirtual && !isStartVirtual) return;
  SetEnd(m_Plot.NormalMachines.size() - 1,
         isEndVirtual ? &MachineTrainSeries::LastPointVisualization : &MachineTrainSeries::FirstPointVisualization,
         PointVisualization::None);
}

// From the first machine that is not known on, all are flat grey lines at the height of the last known point.
void TrainGraphBuilder::AddMachinesAndCouplings() {
  double const length = PlaceholderLength();
  auto const lastDrawn = [this] {
    return m_Plot.NormalMachines.empty() ? QPointF() : m_Plot.NormalMachines.back()->Last();
  };
  auto const addPlaceholder = [this](double from, double to, double y) {
    AddSeries({{from, y, y}, {to, y, y}}, -1, true);
  };
  int firstUnknown = m_End;
  QPointF at;
  for (int index = m_First; index < m_End; ++index) {
    if (firstUnknown == m_End && !IsKnown(index)) {
      firstUnknown = index;
      at = lastDrawn();
    }
    if (index < firstUnknown) {
      AddKnownMachine(index);
    } else {
      // With a length of 100 and nothing drawn yet, the first unknown machine spans 100 to 200,
      // its coupling is at 300 and the next machine spans 400 to 500.
      addPlaceholder(at.x() + length, at.x() + 2 * length, at.y());
      at.rx() += 2 * length;
    }
    if (index == std::ssize(m_Context.Couplings())) break;

    CalcContextCoupling const& coupling = m_Context.Couplings()[index];
    if (index < firstUnknown && Measured(index)) {
      AddSeries({PointOf(coupling.Result->StationaryShaftEnd), PointOf(coupling.Result->MovableShaftEnd)}, -1, false);
    } else {
      // The machine is known but its coupling is not measured. The placeholder takes the height of
      // the machine's end and, if there is a result, the coupling's calculated position. The next
      // machine is then unknown, as IsKnown needs this measurement.
      if (index < firstUnknown) at = lastDrawn();
      at.setX(index < firstUnknown && coupling.Result ? coupling.Result->GlobalDistanceS() : at.x() + length);
      addPlaceholder(at.x(), at.x(), at.y());
    }
    if (coupling.Meta->CouplingType() != TrainItemType::ShortFlex) continue;
    // With None at both ends Render skips the coupling, but its series must exist, or the indexes
    // of later series would shift.
    for (auto const end : {&MachineTrainSeries::FirstPointVisualization, &MachineTrainSeries::LastPointVisualization}) {
      SetEnd(m_Plot.NormalMachines.size() - 1, end, PointVisualization::None);
    }
  }
  for (int index = firstUnknown; index < m_End; ++index) m_Plot.SetMachineUnknownAnnotation(2 * (index - m_First));
}

void TrainGraphBuilder::AddStatusIcons() {
  // Stops before the coupling to the right of the last shown machine, which may have a series but
  // gets no icons. The calls below set the order in which the icons stack.
  for (int index = m_First; index < m_End - 1; ++index) {
    CalcContextCoupling const& coupling = m_Context.Couplings()[index];
    auto const add = [&](char const* icon, double size) {
      m_Plot.SetCouplingIconAnnotation(icon, 2 * (index - m_First) + 1, size, size);
    };
    if (coupling.IsAdjusted()) add("Icon.Shaft.Result.CouplingAdjusted", 32);
    if (coupling.IsCompensated()) add("Icon.Shaft.Result.CouplingUncertain", 32);
    if (coupling.ThermalCompensationEnabled && coupling.HasThermalCompensation) add("ThermalIcon", 25);
    if (!coupling.HasMeasurement()) add("ManualIcon", 25);
  }
}

void TrainGraphBuilder::AddBadges() {
  std::vector<MachineTrainPlotModel::BadgeColors> colors;
  for (CalcContextCoupling const& coupling : m_Context.Couplings()) {
    CalcResult const result = coupling.CalcResult();
    int const grade = m_Plot.IsHorizontal ? std::min(result.HorizontalToleranceValue1, result.HorizontalToleranceValue2)
                                          : std::min(result.VerticalToleranceValue1, result.VerticalToleranceValue2);
    // Neutral colours fill the entry when the grade has none; leaving it out would shift the
    // colours of later couplings.
    auto const& table = coupling.Meta->Tolerances().CurrentTable();
    if (!table || table->NoToleranceColor(grade))
      colors.push_back({ColorConstants::BackgroundIcon, ColorConstants::BackgroundLight});
    else
      colors.push_back({table->GradingBackground(grade), table->GradingForeground(grade)});
  }
  m_Plot.AddCouplingAnnotations(m_Options.SelectedCoupling, colors);
}

void TrainGraphBuilder::Include(Point const& point) {
  m_Range.Include(point.Y);
  if (m_Options.WithShadow) m_Range.Include(point.Shadow);
}

// The y axis covers the whole train, so that it stays as it is when other machines come into view.
void TrainGraphBuilder::FitAxes(bool isSplit, ValueRange& extremes) {
  for (int index = 0; index < std::ssize(m_Context.Machines()); ++index) {
    if (TrainMachine const* const machine = m_Context.Machines()[index].Result) {
      for (auto const& foot : machine->Feet()) Include(PointOf(*foot));
    }
    if (TrainCoupling const* const coupling = Measured(index)) {
      Include(PointOf(coupling->StationaryShaftEnd));
      Include(PointOf(coupling->MovableShaftEnd));
    }
  }
  m_Plot.FitXAxis(m_Options.IsMirrored);
  ValueRange range = m_Range.IsEmpty() ? ValueRange{0, 0} : m_Range;
  m_Plot.YAxis().HasOppositeLabels = m_Plot.IsHorizontal && m_Options.IsMirrored;
  // Negating swaps the bounds: -1 to 3 becomes -3 to 1.
  if (m_Plot.YAxis().HasOppositeLabels) range = {-range.Maximum, -range.Minimum};
  // Extremes that still fit the old axis are not stored, so the next call compares with those the
  // axis was made for.
  if (m_Plot.FitYAxis(RoundToHundredths(range.Maximum), RoundToHundredths(range.Minimum), isSplit, extremes.Maximum,
                      extremes.Minimum))
    extremes = range;
}

}  // namespace Kavrel::Orvo::Shaft
