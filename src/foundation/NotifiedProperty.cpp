#include "foundation/NotifiedProperty.h"

#include <QVariant>
#include <algorithm>

namespace Kavrel::Orvo {

NotifiedProperty::NotifiedProperty(std::vector<Source> const& sources, std::function<bool()> evaluate) {
  for (auto const& [owner, name] : sources) {
    if (!owner) continue;
    m_Sources.push_back(owner->SubscribePropertyChanged(name, [this, evaluate] { SetValue(evaluate()); }));
  }
  SetValue(evaluate());
}

namespace Aggregate {
namespace {

Property Leaf(NotifyPropertyChangedBase* owner, char const* name, bool wanted) {
  return std::make_shared<NotifiedProperty>(
      std::vector<NotifiedProperty::Source>{{owner, name}},
      [owner, name, wanted] { return owner && owner->property(name).toBool() == wanted; });
}

Property Node(std::vector<Property> const& properties, std::function<bool()> evaluate) {
  std::vector<NotifiedProperty::Source> sources;
  for (auto const& property : properties) sources.push_back({property.get(), "Value"});
  return std::make_shared<NotifiedProperty>(sources, std::move(evaluate));
}

bool IsSet(Property const& property) { return property->Value(); }

}  // namespace

Property IsTrue(NotifyPropertyChangedBase* owner, char const* propertyName) { return Leaf(owner, propertyName, true); }
Property IsFalse(NotifyPropertyChangedBase* owner, char const* propertyName) {
  return Leaf(owner, propertyName, false);
}
Property Not(Property const& property) {
  return Node({property}, [property] { return !property->Value(); });
}
Property And(std::vector<Property> const& properties) {
  return Node(properties, [properties] { return std::ranges::all_of(properties, IsSet); });
}
Property Or(std::vector<Property> const& properties) {
  return Node(properties, [properties] { return std::ranges::any_of(properties, IsSet); });
}

}  // namespace Aggregate
}  // namespace Kavrel::Orvo
