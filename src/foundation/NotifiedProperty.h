// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "foundation/NotifyPropertyChangedBase.h"

namespace Kavrel::Orvo {

// A boolean that follows a condition over properties of other objects, and raises each change of its Value. It stops
// observing for good when it is unloaded or destroyed, or when its last subscriber leaves.
class NotifiedProperty : public NotifyPropertyChangedBase {
  Q_OBJECT
  NOTIFIED_READONLY(bool, Value)

 public:
  using Property = std::shared_ptr<NotifiedProperty>;
  enum class Operator { AND, OR, CUSTOM };

  // Follows one property. A path such as "Session.IsLocked" leads through objects, which are looked up once. When the
  // property is no bool, the value stays as it is, and each change is raised all the same. Without an owner, the value
  // is always false.
  NotifiedProperty(QObject* owner, char const* path, bool invert);
  // Follows other conditions.
  NotifiedProperty(Operator how, std::vector<Property> const& members);
  ~NotifiedProperty() override { Unload(); }

  // Negates each value from the next change on.
  bool Invert = false;

  // Ignores null.
  void Add(Property const& member);
  bool IsBuiltWith(Operator how) const { return m_Operator == how && !Invert; }
  // From now on, the value is what the function returns at each change.
  void UpdateValue(std::function<bool()> const& function, bool updateOnInit = true);
  // From now on, each change calls the action, and the value stays as it is.
  void Do(std::function<void()> action);
  // From its next change on, the value is written into a property of the target.
  void Bind(QObject& target, char const* propertyName);
  void Unload();

 private:
  void Evaluate() const;
  void Store(bool value) { SetValue(value != Invert); }
  void OnPropertyChangedInactivated() override;

  Operator m_Operator = Operator::CUSTOM;
  std::function<void()> m_Evaluate;
  std::vector<Property> m_Members;
  std::vector<Subscription> m_Subscriptions;  // to what it observes, and to itself for its bindings
};

// Builds conditions: And(IsFalse(&session, "IsLocked"), IsTrue(&program, "CanFinalise")).
namespace Aggregate {

using Property = NotifiedProperty::Property;

Property IsTrue(QObject* owner, char const* path);
Property IsFalse(QObject* owner, char const* path);
Property Not(Property const& property);
// The operators with two conditions extend the left one, and return it, if the same operator has built it.
Property And(Property const& left, Property const& right);
Property Or(Property const& left, Property const& right);
Property AndNot(Property const& left, Property const& right);
Property OrNot(Property const& left, Property const& right);
// Changes with any of them. UpdateValue or Do says what happens then.
Property OnChange(std::vector<Property> const& properties);

}  // namespace Aggregate

// Conditions that are unloaded together.
struct PropertyManager {
  std::vector<Aggregate::Property> Properties;

  void Unload() const {
    for (auto const& property : Properties) property->Unload();
  }
};

}  // namespace Kavrel::Orvo
