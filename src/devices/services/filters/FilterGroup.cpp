/*
 * Routes a device's values by property name. A real value is transformed and filtered, then goes
 * to the bound member and into the map of real values, so both hold the same result; other types
 * reach the member as they come. Level, reset and jump detection are passed on to all filter
 * banks, while the fill status leaves out angles whose last value is NaN.
 */
#include "devices/services/filters/FilterGroup.h"

#include <algorithm>
#include <cmath>

#include "devices/services/filters/GuardFilters.h"

namespace Kavrel::Orvo {

void FilterGroup::SetProperty(QString const& name, PropertyValue const& value) {
  auto const* real = std::get_if<double>(&value.Value());
  PropertyValue const result = real ? PropertyValue(Filter(name, *real)) : value;
  if (auto const action = m_Actions.constFind(name); action != m_Actions.cend()) (*action)(result);
  if (real) {
    m_DoubleProperties[name] = result.UnboxDouble();
    DoublePropertiesChanged(name);
  }
}

double FilterGroup::Filter(QString const& name, double value) {
  // The device marks a missing reading by a huge value; from here on it is NaN.
  if (m_Actions.contains(name) && MillionFilter::IsMillionValue(value)) value = NoValue;
  if (auto const transform = GetTransform(name)) value = transform(value);
  auto const filter = GetFilter(name);
  return filter ? filter->GetFilteredValue(value) : value;
}

FilterStairCase& FilterGroup::AddFilter(QString const& name, FilteredChannel channel, FilterPurpose purpose) {
  // Replaces a bank that already has this name. Each purpose other than Measurement gets the view
  // chain.
  auto& filter = m_Filters[name];
  filter = std::make_shared<FilterStairCase>(channel, purpose == FilterPurpose::Measurement, m_FilterLevel);
  return *filter;
}

void FilterGroup::SetFilterLevel(int level) {
  // The group's level is stored last: a level above the highest makes the first bank throw, which
  // leaves the banks and the group as they were.
  for (auto const& filter : m_Filters) filter->SetFilterLevel(level);
  m_FilterLevel = level;
}

std::vector<FilterStairCase const*> FilterGroup::NeededFilters() const {
  std::vector<FilterStairCase const*> needed;
  for (auto filter = m_Filters.cbegin(); filter != m_Filters.cend(); ++filter) {
    // A name without an entry yields 0, not NaN, so an angle that has had no value yet is still
    // waited for.
    bool const isMissing = std::isnan(m_DoubleProperties.value(filter.key()));
    if (!isMissing || (*filter)->Channel() != FilteredChannel::Inclinometer) needed.push_back(filter->get());
  }
  return needed;
}

bool FilterGroup::IsFilterFilled() const {
  return std::ranges::all_of(NeededFilters(), &FilterStairCase::IsFilterFilled);
}

double FilterGroup::FilterStatus() const {
  double status = 100;
  for (auto const* const filter : NeededFilters()) status = std::min(status, filter->FilterStatus());
  return status;
}

bool FilterGroup::ThresholdActive() const {
  return std::ranges::all_of(m_Filters, [](auto const& filter) { return filter->ThresholdActive(); });
}

void FilterGroup::SetThresholdActive(bool value) {
  for (auto const& filter : m_Filters) filter->SetThresholdActive(value);
}

void FilterGroup::ResetFilter() {
  for (auto const& filter : m_Filters) filter->ResetFilter();
}

void FilterGroup::Clear() {
  ResetFilter();
  // Real values under unbound names stay in the map. Members of another type ignore the NaN, since
  // Bind checks the type.
  for (auto action = m_Actions.cbegin(); action != m_Actions.cend(); ++action) {
    if (m_DoubleProperties.remove(action.key())) DoublePropertiesChanged(action.key());
    (*action)(NoValue);
  }
}

}  // namespace Kavrel::Orvo
