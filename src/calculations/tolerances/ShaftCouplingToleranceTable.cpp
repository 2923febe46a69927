/*
 * Stores coupling tolerances as speed bands and turns grades into colours and text keys. Rows are
 * checked on entry and kept in order of their upper speed, with NaN first, and the lookup by speed
 * relies on that order. The colour lists are shifted by one against the grades because their first
 * entry is for values outside all limits.
 */
#include "calculations/tolerances/ShaftCouplingToleranceTable.h"

#include <algorithm>

#include "foundation/types/ColorConstants.h"

namespace Kavrel::Orvo {

namespace {

QColor At(std::vector<QColor> const& colors, int index) {
  return colors[std::clamp(index, 0, static_cast<int>(colors.size()) - 1)];
}

}  // namespace

ShaftCouplingToleranceTable::ShaftCouplingToleranceTable(QString name, Kavrel::Orvo::UnitSystem unitSystem,
                                                         TrainItemType couplingType, bool isStandardTable,
                                                         QStringList gradeKeys)
    : ToleranceTable(std::move(name), unitSystem),
      CouplingType(couplingType),
      IsStandardTable(isStandardTable),
      ToleranceGradingLanguageKeys(std::move(gradeKeys)),
      BackgroundColors{ColorConstants::WarningBright, ColorConstants::SignalYellow, ColorConstants::OkBright},
      ForegroundColors{ColorConstants::BackgroundLight, ColorConstants::BackgroundAccent,
                       ColorConstants::BackgroundLight} {
  // Two grades need two keys, so a shorter list is replaced as a whole, not filled up.
  if (ToleranceGradingLanguageKeys.size() < 2) {
    ToleranceGradingLanguageKeys = {"report_template_acceptable", "report_template_excellent"};
  }
}

void ShaftCouplingToleranceTable::Add(double speed, OffsetAngleTolerance row) {
  if (m_Rows.contains(speed)) {
    Refuse(u"Tolerance table {0} - {1} already contains an entry for RPM {2}", Name, row.Name, speed);
  }
  if (!row.Offset.IsUsable() || !row.Angle.IsUsable()) Refuse(u"The limits of tolerance {0} are unusable", row.Name);
  AddRow(speed, std::move(row));
}

void ShaftCouplingToleranceTable::Add(OffsetAngleTolerance row) {
  // Read before the row is moved away. Limits are in revolutions per minute and keys per second:
  // 1500 becomes 25. Infinity and NaN survive the division.
  double const speed = row.Limit / 60;
  Add(speed, std::move(row));
}

OffsetAngleTolerance const& ShaftCouplingToleranceTable::ByRPM(double speed) const {
  bool const isUnknown = std::isnan(speed) || speed == 0;
  // With bands up to 10 and 20, speed 10 gets the second row and 25 the last one. For an unknown
  // speed the NaN row comes first; without it, 0 falls into the lowest band above 0, while NaN
  // matches none and ends at the last row.
  for (auto const& [upper, row] : m_Rows) {
    // A speed on the edge of two bands belongs to the faster one.
    if (upper > speed || (isUnknown && std::isnan(upper))) return row;
  }
  return m_Rows.empty() ? OffsetAngleTolerance::NilTable() : m_Rows.rbegin()->second;
}

QColor ShaftCouplingToleranceTable::GetToleranceLevelBackgroundColor(int index) const {
  return At(BackgroundColors, index);
}

QColor ShaftCouplingToleranceTable::GetToleranceLevelForegroundColor(int index) const {
  return At(ForegroundColors, index);
}

QColor ShaftCouplingToleranceTable::GradingBackground(int grade) const {
  return NoToleranceColor(grade) ? QColor(Qt::white) : At(BackgroundColors, grade + 1);
}

QColor ShaftCouplingToleranceTable::GradingForeground(int grade) const {
  return NoToleranceColor(grade) ? ColorConstants::TransparentBlack : At(ForegroundColors, grade + 1);
}

bool ShaftCouplingToleranceTable::NoToleranceColor(int grade) const {
  // With three colours, grades 0 and 1 use entries 1 and 2, and grade 2 has no colour.
  return grade <= ToleranceVector::NoTolerance || grade + 1 >= static_cast<int>(BackgroundColors.size());
}

QString ShaftCouplingToleranceTable::GetToleranceLevelTranslationKey(int grade) const {
  // A grade beyond the list gives an empty string, as QStringList::value does not fail on a bad
  // index.
  return grade < 0 ? QStringLiteral("Shaft_Tolerance_Grading_Bad") : ToleranceGradingLanguageKeys.value(grade);
}

}  // namespace Kavrel::Orvo
