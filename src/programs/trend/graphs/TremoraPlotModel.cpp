/*
 * Turns records into two bands on a time axis counted in days. AddPoint converts a value to the
 * user's unit and gives it to two decimators, one for the lower and one for the upper edge of its
 * band. When the records outgrow the span, the points are halved and the span doubles. Clear must
 * come before a new recording or redraw, as it rebuilds axes, bands and decimators together.
 */
#include "programs/trend/graphs/TremoraPlotModel.h"

#include <bit>

#include "calculations/numerics/Transforms.h"
#include "foundation/texts/Lexicon.h"
#include "gui/plot/PlotStyler.h"

namespace Kavrel::Orvo::Tremora {
namespace {

constexpr double SecondsPerDay = 86'400, OneMinute = 60 / SecondsPerDay;
// From this span on, the step of the time axis doubles with the span.
constexpr int SpanOfFirstWiderStep = 8 * TremoraPlotModel::START_X_SIZE;
// Of the top margin; the legend takes the rest.
constexpr double BelowLegend = 8;

}  // namespace

TremoraPlotModel::TremoraPlotModel(Quantity quantity, UnitAndResolutionHandler const& units, Lexicon const& texts)
    : m_Quantity(quantity), m_Units(units), m_Texts(texts) {
  Clear(QDateTime::currentDateTime(), 1);
}

void TremoraPlotModel::Clear(QDateTime const& startDate, double interval) {
  m_Start = DateTimeAxis::ToDouble(startDate.toLocalTime());
  m_Interval = interval / SecondsPerDay;
  m_Span = START_X_SIZE;
  m_Points = 0;

  // This drops the bands that the old decimators point into, so no point may be added before
  // CreateDecimators has run again.
  Model = {};
  Model.Legend.Title = m_Texts[m_Quantity == Quantity::Angle ? "Tremora_GraphName_Angle" : "Tremora_GraphName_Offset"] +
                       " (" + m_Units.GetDefaultUnitString(m_Quantity, Classification::Small) + ')';
  Model.PlotMargins = {YAXIS_ANNOTATION_WIDTH, BelowLegend, YAXIS_ANNOTATION_WIDTH, BOTTOM_MARGIN};
  // 10 mils, but 1 mil/in: an angle of 10 is never seen, and real ones would look like 0.
  double const range = m_Units.CurrentUnitSystem() == UnitSystem::Metric ? 0.1 : m_Quantity == Quantity::Angle ? 1 : 10;
  // YAxis() and XAxis() find their axes by this order.
  Model.Axes = {{.Minimum = -range, .Maximum = range, .IntervalLength = 28, .Width = YAXIS_ANNOTATION_WIDTH},
                DateTimeAxis::Create("HH:mm", startDate.toLocalTime())};
  XAxis().Minimum = m_Start;
  XAxis().Maximum = TimeOf(m_Span);
  SetTimeStep(START_X_SIZE * m_Interval);
  // AddPoint relies on this order too: horizontal first, then vertical.
  for (auto const& [name, color] : {std::pair("Horizontal_Short", ColorConstants::ActiveBright),
                                    std::pair("Vertical_Short", ColorConstants::ActiveBrightAccent)}) {
    auto& band = Model.Series.Add<AreaSeries>();
    band.Title = m_Texts[name];
    band.Color = color;
  }
  CreateDecimators(1);
  PlotStyler::Shape(Model);
  InvalidatePlot();
}

// fmin and fmax ignore NaN, so a lost beam does not hide the values beside it.
void TremoraPlotModel::CreateDecimators(int foldWidth) {
  m_Decimators.clear();
  for (std::size_t i = 0; i < Model.Series.Count(); ++i) {
    auto& band = static_cast<AreaSeries&>(Model.Series[i]);
    m_Decimators.emplace_back(band.Points, foldWidth, [](double a, double b) { return std::fmin(a, b); });
    m_Decimators.emplace_back(band.Points2, foldWidth, [](double a, double b) { return std::fmax(a, b); });
  }
}

// About that step, so that the labels are times like 10:30 and not 10:40, 11:44, 12:48.
void TremoraPlotModel::SetTimeStep(double days) {
  double step = 1440 * std::round(days);  // minutes
  // Runs downwards, so the smallest step above 0.74 of the wish wins: for 20 minutes the limit is
  // 14.8, which gives 15. Above about 973 minutes none fits, and the whole days from the line
  // before remain.
  for (int const minutes : {720, 360, 240, 120, 60, 30, 15, 10, 5, 2, 1}) {
    if (minutes * OneMinute > 0.74 * days) step = minutes;
  }
  XAxis().MajorStep = step * OneMinute;
  XAxis().MinorStep = XAxis().MajorStep / 2;
}

void TremoraPlotModel::AddPoint(double vertical, double horizontal) {
  auto decimator = m_Decimators.begin();
  for (double const value : {horizontal, vertical}) {
    double const y = m_Units.ConvertSystemToUserDefaultUnitAndResolution(value, m_Quantity, Classification::Small);
    // Both edges get the same value; they part only when several records share a point. The first
    // record has index 0 and so lies at the start of the axis.
    for (int edge = 0; edge < 2; ++edge) decimator++->Add(TimeOf(m_Points), y);
    // The range only widens until the next Clear. NaN fails both comparisons and leaves it alone.
    if (y >= YAxis().Maximum) YAxis().Maximum = Transforms::RoundToSemiLog(y);
    if (y <= YAxis().Minimum) YAxis().Minimum = Transforms::RoundToSemiLog(y);
  }
  // Record 61 exceeds the first span of 60: the points are joined to 30, and the axis then spans
  // 120 records.
  if (++m_Points <= m_Span) return;
  for (DataDecimator& each : m_Decimators) each.Reduce();
  m_Span *= 2;
  // The spans 120 and 240 keep the first step; from 480 on it doubles each time.
  if (m_Span >= SpanOfFirstWiderStep) SetTimeStep(2 * XAxis().MajorStep);
  XAxis().Maximum = TimeOf(m_Span);
}

void TremoraPlotModel::FitXAxis() {
  // With no record or one, the axis still gets the length of one interval instead of zero.
  XAxis().Maximum = TimeOf(std::max(m_Points - 1, 1));
  if (m_Points <= START_X_SIZE) SetTimeStep(std::max(OneMinute, (XAxis().Maximum - XAxis().Minimum) / 4));
  InvalidatePlot();
}

void TremoraPlotModel::FitXAxis(int size) {
  // For 1000 records the span is 1024, which is 5 doublings of 60 when rounded up. The fold width
  // is then 16, which gives 63 points, and the time step is about 4 times 60 intervals.
  m_Span = static_cast<int>(std::bit_ceil(static_cast<unsigned>(size)));
  int const doublings = static_cast<int>(std::ceil(std::log2(static_cast<double>(m_Span) / START_X_SIZE)));
  int const foldWidth = 1 << std::max(doublings - 1, 0);
  XAxis().Maximum = TimeOf(size - 1);
  SetTimeStep(START_X_SIZE * m_Interval * std::clamp(std::exp2(doublings - 3), 1.0, 240.0));
  CreateDecimators(foldWidth);
  InvalidatePlot();
}

}  // namespace Kavrel::Orvo::Tremora
