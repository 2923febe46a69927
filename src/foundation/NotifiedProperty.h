// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "foundation/NotifyPropertyChangedBase.h"

namespace Kavrel::Orvo {

// A boolean that follows a condition over properties of other objects, and raises each change of its Value. It stops
// observing when it is destroyed.
class NotifiedProperty : public NotifyPropertyChangedBase {
  Q_OBJECT
  NOTIFIED_READONLY(bool, Value)

 public:
  struct Source {
    NotifyPropertyChangedBase* Owner;
    char const* PropertyName;
  };

  // Evaluates at once and after each change of a source, whatever the type of its property. A source with a null owner
  // is skipped; an unknown property is a programming error and throws.
  NotifiedProperty(std::vector<Source> const& sources, std::function<bool()> evaluate);

 private:
  std::vector<Subscription> m_Sources;
};

// Builds conditions: And({IsFalse(&session, "IsLocked"), IsTrue(&program, "CanFinalise")}).
namespace Aggregate {

using Property = std::shared_ptr<NotifiedProperty>;

// Of a bool property; with a null owner both are always false.
Property IsTrue(NotifyPropertyChangedBase* owner, char const* propertyName);
Property IsFalse(NotifyPropertyChangedBase* owner, char const* propertyName);
Property Not(Property const& property);
Property And(std::vector<Property> const& properties);
Property Or(std::vector<Property> const& properties);

}  // namespace Aggregate
}  // namespace Kavrel::Orvo
