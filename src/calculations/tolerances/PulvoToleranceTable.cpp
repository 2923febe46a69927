/*
 * Builds belt tolerance rows, fills the built-in table with levels 0 to 9 and finds the row for a
 * level.
 */
#include "calculations/tolerances/PulvoToleranceTable.h"

namespace Kavrel::Orvo {

OffsetAngleTolerance PulvoToleranceTable::Row(QString const& name, double angle) {
  double const none = std::numeric_limits<double>::quiet_NaN();
  // NaN leaves the offsets without a limit; the angle is used for both limits.
  return {name, {{none, none}}, {{angle, angle}}};
}

std::shared_ptr<PulvoToleranceTable const> const& PulvoToleranceTable::DefaultMetric() {
  // Built on the first call and shared afterwards, hence const once it is filled.
  static auto const table = [] {
    auto standard = std::make_shared<PulvoToleranceTable>(PulvoStandardName, UnitSystem::Metric);
    // 0.1 to 1 degree.
    double const angles[] = {0.001745329252, 0.003490658504, 0.005235987756, 0.006981317008,  0.00872664626,
                             0.010471975512, 0.012217304764, 0.013962634016, 0.0157079632679, 0.0174532925199};
    for (int level = 0; level < std::ssize(angles); ++level) {
      standard->Add(level, Row(Format(u"level-{0}", level), angles[level]));
    }
    return std::shared_ptr<PulvoToleranceTable const>(std::move(standard));
  }();
  return table;
}

void PulvoToleranceTable::Add(int level, OffsetAngleTolerance tolerance) {
  if (m_Rows.contains(level)) Refuse(u"Tolerance table {0} already contains an entry for Level {1}", Name, level);
  AddRow(level, std::move(tolerance));
}

OffsetAngleTolerance const& PulvoToleranceTable::ByLevel(int level) const {
  if (level < 0 || m_Rows.empty()) Refuse(u"The level {0} does not match any tolerance!", level);
  // In the built-in table level 12 gets the row of level 9. A gap behaves the same way: with rows
  // 0 and 5, level 3 gets row 5.
  auto const row = m_Rows.find(level);
  return row != m_Rows.end() ? row->second : m_Rows.rbegin()->second;
}

}  // namespace Kavrel::Orvo
