/*
 * Builds the drawing of a machine train from series that alternate between machines and couplings,
 * with couplings at the odd indices. AddMachine appends a series and spaces the whole train again;
 * the annotations then take their places from the series, so the series have to be added first.
 * FitXAxis and FitYAxis set the visible range. NormalMachines and ShadowMachines point into
 * Series, and the maps of annotations let a repeated call update a badge or band instead of adding
 * another.
 */
#include "programs/shaft/graph/MachineTrainPlotModel.h"

#include "foundation/units/UnitAndResolutionHandler.h"

namespace Kavrel::Orvo::Shaft {
namespace {

// The second colour serves unknown machines and shadows alike.
constexpr QColor TrainLegendColor{108, 107, 98}, TrainUnknownColor{165, 165, 165};
constexpr double StatusIconGap = 6;

}  // namespace

MachineTrainPlotModel::MachineTrainPlotModel(UnitAndResolutionHandler const& units, bool isHorizontal,
                                             int machineStartIndex)
    : IsHorizontal(isHorizontal), MachineStartIndex(machineStartIndex), m_Units(units) {
  Legend = {.Position = PlotLegend::Place::InsideTopLeft, .TitleColor = TrainLegendColor, .FontSize = 30};
  Axes = {{.Position = AxisPosition::Bottom, .MinimumPadding = 0.05, .MaximumPadding = 0.05, .IsVisible = false},
          {.Title = units.GetDefaultUnitString(Quantity::Length, Classification::Default),
           .FontSize = 20,
           .TitlePosition = 0.05,
           .TitleDistance = -100,
           .IsTitleRotated = false,
           .TextColor = ColorConstants::ActiveBrightAccent,
           .TitleColor = ColorConstants::ActiveBrightAccent,
           .AxislineColor = ColorConstants::ActiveBrightAccent,
           .MajorGridline = QPen(QColor(109, 107, 99), 1),
           .MinorGridline = QPen(QColor(223, 223, 211), 1),
           .ExtraGridlines = {0},
           .ExtraGridline = QPen(QColor(50, 50, 45), 2, Qt::DashLine)}};
  PlotMargins = {50, 2, 2, 2};
}

double MachineTrainPlotModel::Round(double value) const {
  double const hundredths =
      100 * m_Units.ConvertSystemToUserDefaultUnit(RoundToHundredths(value), Quantity::Length, Classification::Default);
  // The nudge has the sign of the value, as truncation goes towards zero: -28.9999999 becomes -29
  // and not -28.
  return std::trunc(hundredths + std::copysign(1e-6, hundredths)) / 100;  // 0.29 * 100 is a little less than 29
}

MachineTrainSeries& MachineTrainPlotModel::AddMachine(std::span<QPointF const> points, bool isMirrored,
                                                      int selectedFoot, bool unknown, bool shadow) {
  auto& series = Series.Add<MachineTrainSeries>();
  series.IsHorizontal = IsHorizontal;
  series.Color = unknown || shadow ? TrainUnknownColor : ColorConstants::ActiveBrightAccent;
  series.StrokeThickness = 3.5;
  series.LineJoin = Qt::MiterJoin;
  series.IsMirrored = isMirrored;
  series.SelectedFoot = selectedFoot;
  series.IsUnknown = unknown;

  // Unknown machines are drawn at their given heights, the others after ProcessPointY.
  auto const drawn = [&](QPointF const& point) { return unknown ? point.y() : ProcessPointY(point.y(), isMirrored); };
  double const start = Round(points.front().x()), length = Round(points.back().x()) - start;
  for (QPointF const& point : points) {
    // The share of the way from the first point to the last, from rounded positions. A machine
    // whose ends round to the same position has no length to divide by, so all points after the
    // first get the height of the last. `points` must not be empty.
    double const along = &point == &points.front() ? 0 : length == 0 ? 1 : (Round(point.x()) - start) / length;
    // Only the heights of the two ends count; points between them are put on the straight line.
    // With ends at 0 and 400 drawn at 0.1 and 0.3, a foot at 100 is drawn at 0.15.
    series.Points.emplace_back(point.x(), std::lerp(drawn(points.front()), drawn(points.back()), along));
  }
  (shadow ? ShadowMachines : NormalMachines).push_back(&series);
  // Each new series changes the train's length and with it the gap, so all offsets are calculated
  // again.
  EnsureCorrectCouplingDistances();
  return series;
}

// Neighbouring series are drawn 3 % of the train's length apart, whatever their distances.
void MachineTrainPlotModel::EnsureCorrectCouplingDistances() {
  if (NormalMachines.empty()) return;
  double const gap = 0.03 * (NormalMachines.back()->Points.back().x() - NormalMachines.front()->Points.front().x());
  double sum = 0;
  for (std::size_t i = 1; i < NormalMachines.size(); ++i) {
    // Adds up what each series must move beyond the one before. In a train of 1000 the gap is 30:
    // a series that starts 10 after its neighbour moves by 20, and the next, if it starts right
    // where that one ends, by 50. The points themselves stay unchanged, so calling this again does
    // not add to the offsets.
    sum += gap - (NormalMachines[i]->Points.front().x() - NormalMachines[i - 1]->Points.back().x());
    NormalMachines[i]->DataSpaceXOffset = sum;
    // A shadow moves with the normal series of the same index, so that both stay comparable.
    if (i < ShadowMachines.size()) ShadowMachines[i]->DataSpaceXOffset = sum;
  }
}

CouplingPlacement MachineTrainPlotModel::PlacementAt(int coupling, AnnotationAlignment alignment) const {
  // A coupling is a series of its own, so both ends come from the same one. They are copied: the
  // annotation does not follow later changes of the series.
  return {alignment, NormalMachines[coupling]->Last(), NormalMachines[coupling]->First()};
}

void MachineTrainPlotModel::SetCouplingIconAnnotation(QString const& icon, int coupling, double height, double width) {
  if (!IsBetweenMachines(coupling) || !NormalMachines[coupling]->HasValues()) return;
  auto& annotation = Annotations.Add<CouplingIconAnnotation>();
  annotation.Icon = icon;
  annotation.Placement = PlacementAt(coupling, AnnotationAlignment::Below);
  // Icons of one coupling are stacked, and the map remembers where the last one ended. With a
  // height of 20 the first is placed at 20 and the second at 46, which leaves the gap of 6 between
  // them.
  double& end = m_StatusIconsEnd.try_emplace(coupling, height / 2).first->second;
  annotation.Distance = end + height / 2;
  end += height + StatusIconGap;
  annotation.Width = {width};
  annotation.Height = {height};
  annotation.FillBrush = TrainLegendColor;
}

void MachineTrainPlotModel::SetMachineUnknownAnnotation(int machine) {
  if (machine < 0 || machine >= std::ssize(NormalMachines) || !NormalMachines[machine]->HasValues()) return;
  MachineTrainSeries const& series = *NormalMachines[machine];
  // The middle of the first two points. With a single point, both operands are that point.
  QPointF const middle = (series[0] + series[std::min(1, series.Length() - 1)]) / 2;
  auto& annotation = Annotations.Add<IconAnnotation>();
  annotation.Icon = "ManualIcon";
  annotation.X = {middle.x(), PlotLengthUnit::Data};
  annotation.Y = {middle.y(), PlotLengthUnit::Data};
  annotation.OffsetY = {-0.1, PlotLengthUnit::RelativeToViewport};
  annotation.Width = annotation.Height = {35};
  annotation.FillBrush = TrainLegendColor;
}

void MachineTrainPlotModel::SetCouplingNumberAnnotation(int index, std::span<BadgeColors const> colors) {
  if (!IsBetweenMachines(index) || !NormalMachines[index]->HasValues()) return;
  // Series 1 is the first coupling in view and series 3 the second. If the view starts at machine
  // 2, series 3 is coupling 3 and shows the number 4. `colors` is indexed by the coupling in the
  // whole train, not in the view.
  int const coupling = MachineStartIndex + index / 2;
  CouplingTemplateAnnotation*& badge = m_NumberAnnotations[index];
  if (!badge) badge = &Annotations.Add<CouplingTemplateAnnotation>();
  badge->Aspect = TemplateAnnotation::AspectKind::Square;
  badge->Width = badge->Height = {25};
  badge->Placement = PlacementAt(index, AnnotationAlignment::Above);
  badge->Text = QString::number(coupling + 1);
  badge->Fill = colors[coupling].Background;
  badge->TextColor = colors[coupling].Text;
}

void MachineTrainPlotModel::SetCouplingSelectionMark(int coupling, QColor color) {
  // The band reaches from the end of the series before to the start of the one after, so index 0
  // has no place for it.
  if (coupling == 0 || !IsBetweenMachines(coupling)) return;
  RectangleAnnotation*& band = m_SelectionAnnotations[coupling];
  if (!band) band = &Annotations.Add<RectangleAnnotation>();
  band->Layer = AnnotationLayer::BelowSeries;
  band->MinimumX = NormalMachines[coupling - 1]->Last().x();
  band->MaximumX = NormalMachines[coupling + 1]->First().x();
  band->Fill = color;
  // Set after the colour, whose own alpha it replaces.
  band->Fill.setAlpha(160);
}

void MachineTrainPlotModel::AddCouplingAnnotations(int selected, std::span<BadgeColors const> colors) {
  for (int index = 1; index < std::ssize(NormalMachines); index += 2) {
    SetCouplingNumberAnnotation(index, colors);
    // Couplings count from 0, so a selection of -1 matches none and all bands become white.
    bool const isSelected = selected == MachineStartIndex + index / 2;
    SetCouplingSelectionMark(index, isSelected ? MachineTrainSeries::SelectionColor : QColor(Qt::white));
  }
}

void MachineTrainPlotModel::FitXAxis(bool isMirrored) {
  XAxis().IsReversed = isMirrored;
  // The padding is applied here as a factor: a train that ends at 1000 gets a maximum of 1050.
  // Needs the final series, since the last one sets the end.
  if (!NormalMachines.empty()) XAxis().Maximum = NormalMachines.back()->Last().x() * (1 + XAxis().MaximumPadding);
}

double MachineTrainPlotModel::ConvertToUserUnits(double value) const {
  // NaN is kept, so that FitYAxis can recognise missing extremes.
  if (std::isnan(value)) return NAN;
  return m_Units.ConvertSystemToUserDefaultUnitAndResolution(value, Quantity::Length, Classification::Default);
}

bool MachineTrainPlotModel::FitYAxis(double max, double min, bool isSplit, double previousMax, double previousMin) {
  double const least = m_Units.CurrentUnitSystem() == UnitSystem::Metric ? MetricMinYAxis : ImperialMinYAxis;
  max = ConvertToUserUnits(max);
  min = ConvertToUserUnits(min);
  previousMax = ConvertToUserUnits(previousMax);
  previousMin = ConvertToUserUnits(previousMin);
  // Half of this is added on either side. With a least of 0.1 and extremes of 0.3 and -0.1 the
  // range is 1, and a fresh fit runs from -0.6 to 0.8.
  double const range = 2 * (least + std::abs(max) + std::abs(min));
  // While the new extremes still fit around the previous ones, those are kept and the axis does
  // not jump with each small change. Comparisons with NaN are false, so without previous extremes
  // the axis is fitted afresh. The result tells whether that happened.
  if (max <= previousMax + range / 2 && min >= previousMin - range / 2) {
    SetYAxisBounds(previousMax, previousMin, range, isSplit);
    return false;
  }
  // Tiny values are shown on an axis around zero of at least the least size, so that they do not
  // look large.
  bool const isBelowMinThreshold = max - min < least && std::abs(max) < least && std::abs(min) < least;
  SetYAxisBounds(isBelowMinThreshold ? least : max, isBelowMinThreshold ? -least : min, range, isSplit);
  return true;
}

void MachineTrainPlotModel::SetYAxisBounds(double max, double min, double range, bool isSplit) {
  YAxis().Maximum = max + range / 2;
  YAxis().Minimum = min - range / 2;
  YAxis().IntervalLength = isSplit ? 40 : 60;
}

}  // namespace Kavrel::Orvo::Shaft
