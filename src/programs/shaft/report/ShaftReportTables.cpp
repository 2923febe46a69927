#include "programs/shaft/report/ShaftReportViewModel.h"

#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/ShaftMeasurementModel.h"
#include "programs/shaft/result/FullResultTableVM.h"

namespace Kavrel::Orvo::Shaft {
namespace {

// Halves are rounded to even.
QString ReportedQuality(double percent) {
  return std::isnan(percent) ? "---" : QString::number(std::nearbyint(percent)) + '%';
}

bool IsUsed(FullResultTableItemVM const& item) { return item.AutoSelected() || item.Use(); }

}  // namespace

bool ShaftReportViewModel::HasAverage(FullResultTableVM const& table) {
  auto const used = std::ranges::count_if(table.Items, [](auto const& item) { return IsUsed(*item); });
  return used > 1 || table.IsNewestUnused();
}

// After shims were put in, there are no values until it is measured again.
bool ShaftReportViewModel::IsShown(FullResultTableItemVM const& item) const {
  return !item.IsAdjusted || HasValues(item.ShaftResult);
}

ReportTableList ShaftReportViewModel::MeasurementTable(FullResultTableVM const& table) const {
  bool const hasAverage = HasAverage(table);
  ReportTableList rows;
  for (auto const& item : table.Items) {
    ShaftMeasurementResult const& result = item->ShaftResult;
    if (!IsShown(*item)) continue;
    rows.push_back({item->Index(), QString(hasAverage && IsUsed(*item) ? "✓" : ""), Text(result.V.Result1),
                    Text(result.V.Result2), Text(result.H.Result1), Text(result.H.Result2),
                    ReportedQuality(item->Quality), item->Method ? GetMethodName(*item->Method) : QString(),
                    item->PointCount > 0 ? ReportTableRow::Value(item->PointCount) : "---",
                    TimeText(item->MeasurementTime)});
  }
  return rows;
}

// What the marks of the table mean that it has.
QString ShaftReportViewModel::MeasurementLegend(FullResultTableVM const& table) const {
  QStringList marks;
  auto const add = [&](bool isUsed, char const* key) {
    if (isUsed) marks.push_back(Context.Lexicon[key]);
  };
  auto const hasMark = [&](char const* mark) {
    return std::ranges::any_of(table.Items,
                               [&](auto const& item) { return IsShown(*item) && item->Index().endsWith(mark); });
  };
  add(HasAverage(table), "report_template_UsedLegend");
  add(hasMark("*"), "report_template_AdjustedLegend");
  add(hasMark("!"), "report_template_UncertainLegend");
  return marks.join("     ");
}

ReportTableList ShaftReportViewModel::AverageTable(FullResultTableVM const& table) const {
  if (!table.Average || !table.PeakToPeak) return {};
  ShaftMeasurementResult const &mean = *table.Average, &spread = *table.PeakToPeak;
  return {{Text(mean.V.Result1), Text(mean.V.Result2), Text(mean.H.Result1), Text(mean.H.Result2),
           ReportedQuality(table.AverageQuality()), Text(spread.V.Result1), Text(spread.V.Result2),
           Text(spread.H.Result1), Text(spread.H.Result2)}};
}

ReportTableList ShaftReportViewModel::ToleranceTable() const {
  OffsetAngleTolerance const* const limits = Coupling().Tolerances().Tolerance();
  ReportTableList rows;
  for (int grade = 0; limits && grade < std::max(limits->Offset.Count(), limits->Angle.Count()); ++grade) {
    rows.push_back({GradeText(0, grade), Context.Units.LimitString(limits->Offset.Item(grade), Quantity::Length),
                    Context.Units.LimitString(limits->Angle.Item(grade), Quantity::Angle)});
  }
  return rows;
}

ReportTableList ShaftReportViewModel::DistanceTable() const {
  ReportTableList rows;
  auto const add = [&](QString const& label, double distance) { rows.push_back({WithDistanceUnit(label), distance}); };
  auto const foot = [this](char const* key, int number) { return Context.Lexicon[key] + QString::number(number); };
  if (Coupling().CouplingType() == TrainItemType::SpacerShaft) {
    add("A-B", Coupling().AB());
    add("S-A", Coupling().SC());
  } else if (Coupling().CouplingType() == TrainItemType::ShortFlex) {
    add("S-C", Coupling().SC());
  }
  add("S-M", Coupling().SM());

  int const feetOfS = DataModel.ShowSDistancesUserSetting() ? DataModel.CurrentFootCount(0) : 0;
  for (int i = 1; i <= feetOfS; ++i) {
    add(i < feetOfS ? foot("MachineS_SF", i) + '-' + foot("Machine_F", i + 1) : foot("Machine_SF", i),
        DataModel.GetDistanceValue(0, i));
  }
  for (int i = 0; i < DataModel.CurrentFootCount(1); ++i) {
    add(i > 0 ? foot("MachineM_MF", i) + '-' + foot("Machine_F", i + 1) : foot("Machine_MF", 1),
        DataModel.GetDistanceValue(1, i));
  }
  return rows;
}

ReportTableList ShaftReportViewModel::FeetTable(Direction direction) const {
  ReportTableList rows;
  for (int m = DataModel.LockedFeet().Count() > 0 ? 0 : 1; m < 2; ++m) {
    for (int f = 0; f < DataModel.CurrentFootCount(m); ++f) {
      rows.push_back(
          {Context.Lexicon[m == 0 ? "MachineS_SF" : "MachineM_MF"] + QString::number(f + 1),
           DataModel.LockedFeet().IsLocked(m, f) ? QString() : Text(FootValue(m, f, direction), SmallLength)});
    }
  }
  return rows;
}

// Whether the report lists shims. Those of a result from before a move may be put in already. For a machine that is
// aligned well enough, the pages do not ask for any either.
bool ShaftReportViewModel::HasShims() const {
  int const worst = std::min(m_Result.V.ToleranceGrading2, m_Result.H.ToleranceGrading2);
  bool const isGraded = worst != ToleranceVector::NoTolerance;
  if (DataModel.IsOutdated(0) || (isGraded && worst != ToleranceVector::Fail)) return false;
  double const thinnest = isGraded || DataModel.IsShimmed() ? 0 : ShaftMeasurementModel::ThinnestShim;
  return std::ranges::any_of(m_MeasurementModel.VerticalShims(),
                             [&](double shim) { return -shim > thinnest && Text(-shim, SmallLength).toDouble() > 0; });
}

// The bolt, the height of the flange there (minus is too low), and the shims to add as the shim view shows them.
ReportTableList ShaftReportViewModel::ShimTable() const {
  ReportTableList rows;
  if (DataModel.IsHorizontal()) return rows;
  for (double const shim : m_MeasurementModel.VerticalShims()) {
    QString const amount = Text(std::abs(shim), SmallLength);
    rows.push_back({static_cast<int>(rows.size()) + 1, shim, amount.toDouble() > 0 ? QString('+' + amount) : amount});
  }
  return rows;
}

}  // namespace Kavrel::Orvo::Shaft
