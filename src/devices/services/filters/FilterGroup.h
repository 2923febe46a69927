#pragma once

#include <QHash>
#include <functional>
#include <memory>
#include <vector>

#include "devices/bus/messages/PropertyValue.h"
#include "devices/services/filters/FilterStairCase.h"
#include "foundation/NotifyPropertyChangedBase.h"
#include "foundation/types/AxisTransform.h"

namespace Kavrel::Orvo {

// What values are used for. Only the first two are filtered.
enum class FilterPurpose { Measurement, View, Unfiltered, Raw };

// A device's values for one purpose. Each value passes through the axis transform and the filter bank of its property,
// if any, and is stored in the member that is bound to the property. The base class keeps all real values unchanged.
// Main thread.
class FilterGroup : public NotifyPropertyChangedBase {
  Q_OBJECT

 public:
  explicit FilterGroup(int filterLevel) : m_FilterLevel(filterLevel) {}

  void SetProperty(QString const& name, PropertyValue const& value);

  // The properties that are bound to a member.
  QStringList BoundProperties() const { return m_Actions.keys(); }

  // The last real values by property name.
  QHash<QString, double> const& DoubleProperties() const { return m_DoubleProperties; }
  // A real value was added, replaced or removed under that name.
  Event<QString const&> DoublePropertiesChanged;

  // Null when the property's values are not filtered, or not transformed.
  std::shared_ptr<FilterStairCase> GetFilter(QString const& name) const { return m_Filters.value(name); }
  AxisTransform GetTransform(QString const& name) const { return m_Transforms.value(name); }

  int FilterLevel() const { return m_FilterLevel; }
  void SetFilterLevel(int level);
  bool IsFilterFilled() const;
  // The lowest of all filters, in percent.
  double FilterStatus() const;
  // Whether the filters detect jumps, and then start again.
  bool ThresholdActive() const;
  void SetThresholdActive(bool value);
  void ResetFilter();
  // Without a device there are no values: restarts the filters and sets every bound real member to NaN.
  void Clear();

 protected:
  void SetTransform(QString const& name, AxisTransform transform) { m_Transforms[name] = transform; }
  FilterStairCase& AddFilter(QString const& name, FilteredChannel channel, FilterPurpose purpose);

  // Stores each value of that property in the member, which is a notified property of the given name. Every value
  // is announced, also one like the last.
  template <class T>
  void Bind(QString const& name, T& member, char const* memberName) {
    m_Actions[name] = [this, &member, memberName](PropertyValue const& value) {
      auto const* content = std::get_if<T>(&value.Value());
      if (!content) return;
      member = *content;
      NotifyPropertyChanged(memberName);
    };
  }

 private:
  double Filter(QString const& name, double value);
  // Those that wait for values. An angle may be missing for long, as on a vertical shaft, and is waited for by those
  // who need it.
  std::vector<FilterStairCase const*> NeededFilters() const;

  int m_FilterLevel;
  QHash<QString, AxisTransform> m_Transforms;
  QHash<QString, std::shared_ptr<FilterStairCase>> m_Filters;
  QHash<QString, std::function<void(PropertyValue const&)>> m_Actions;
  QHash<QString, double> m_DoubleProperties;
};

}  // namespace Kavrel::Orvo
