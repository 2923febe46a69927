#include "programs/shaft/model/IncrementSelectorDataProvider.h"

#include "foundation/units/UnitAndResolutionHandler.h"

namespace Kavrel::Orvo::Shaft {

IncrementSelectorDataProvider::IncrementSelectorDataProvider(UnitAndResolutionHandler const& units,
                                                             QString const& unit) {
  bool const isMetric = units.CurrentUnitSystem() == UnitSystem::Metric;
  std::vector<double> const metric{0.05, 0.1, 0.2, 0.5, 0.7, 1, 2, 3};
  std::vector<double> const imperial{1, 2, 3, 4, 5, 10, 15, 20, 25, 50, 75, 100, 125};
  for (double const step : isMetric ? metric : imperial) {
    QString const number = QString::number(step, 'f', isMetric ? 2 : 0);
    if (number.size() > m_MaxValue.size()) m_MaxValue = number;
    m_Increments << number + unit;
    m_Values.push_back(units.ConvertUserDefaultToSystemUnit(step, Quantity::Length, Classification::Small));
  }
  m_CurrentIncrement = m_Increments[isMetric ? 3 : 0];
}

double IncrementSelectorDataProvider::IncrementValue() const {
  qsizetype const index = m_Increments.indexOf(m_CurrentIncrement);
  return index >= 0 && index < std::ssize(m_Values) ? m_Values[index] : 0;
}

}  // namespace Kavrel::Orvo::Shaft
