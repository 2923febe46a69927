#include "foundation/NotifiedProperty.h"

#include <QPointer>
#include <QVariant>
#include <algorithm>
#include <stdexcept>

namespace Kavrel::Orvo {

// The object that has the last property of the path, and the name of that property.
static std::pair<NotifyPropertyChangedBase*, QByteArray> Resolve(QObject* object, QByteArray path) {
  for (qsizetype dot = 0; object && (dot = path.indexOf('.')) >= 0; path.remove(0, dot + 1)) {
    object = object->property(path.left(dot)).value<QObject*>();
    if (!object) throw std::invalid_argument("No object at the beginning of " + path.toStdString());
  }
  return {qobject_cast<NotifyPropertyChangedBase*>(object), path};
}

NotifiedProperty::NotifiedProperty(QObject* owner, char const* path, bool invert) : Invert(invert) {
  auto const [source, name] = Resolve(owner, path);
  if (!source) return;
  m_Evaluate = [this, source = source, name = name] {
    QVariant const value = source->property(name);
    if (value.typeId() == QMetaType::Bool)
      Store(value.toBool());
    else
      NotifyPropertyChanged("Value");
  };
  m_Subscriptions.push_back(source->SubscribePropertyChanged(name, [this] { Evaluate(); }));
  Evaluate();
}

NotifiedProperty::NotifiedProperty(Operator how, std::vector<Property> const& members) : m_Operator(how) {
  if (how == Operator::AND) m_Evaluate = [this] { Store(std::ranges::all_of(m_Members, &NotifiedProperty::Value)); };
  if (how == Operator::OR) m_Evaluate = [this] { Store(std::ranges::any_of(m_Members, &NotifiedProperty::Value)); };
  for (auto const& member : members) Add(member);
  Evaluate();
}

void NotifiedProperty::Add(Property const& member) {
  if (!member) return;
  m_Members.push_back(member);
  m_Subscriptions.push_back(member->SubscribePropertyChanged("Value", [this] { Evaluate(); }));
  Evaluate();
}

void NotifiedProperty::UpdateValue(std::function<bool()> const& function, bool updateOnInit) {
  Do([this, function] { Store(function()); });
  if (updateOnInit) Evaluate();
}

void NotifiedProperty::Do(std::function<void()> action) {
  m_Operator = Operator::CUSTOM;
  m_Evaluate = std::move(action);
}

void NotifiedProperty::Bind(QObject& target, char const* propertyName) {
  m_Subscriptions.push_back(SubscribePropertyChanged("Value", [this, target = QPointer(&target), propertyName] {
    if (target) target->setProperty(propertyName, Value());
  }));
}

// The last binding that ends calls it again.
void NotifiedProperty::Unload() { auto const ended = std::move(m_Subscriptions); }

void NotifiedProperty::Evaluate() const {
  if (m_Evaluate) m_Evaluate();
}

// Views observe the signal. One of its receivers is the base class.
void NotifiedProperty::OnPropertyChangedInactivated() {
  if (receivers(SIGNAL(ValueChanged())) <= 1) Unload();
}

namespace Aggregate {
namespace {

using enum NotifiedProperty::Operator;

Property Node(NotifiedProperty::Operator how, std::vector<Property> const& members) {
  return std::make_shared<NotifiedProperty>(how, members);
}

Property Extend(Property const& left, NotifiedProperty::Operator how, Property const& right) {
  if (!left->IsBuiltWith(how)) return Node(how, {left, right});
  left->Add(right);
  return left;
}

}  // namespace

Property IsTrue(QObject* owner, char const* path) { return std::make_shared<NotifiedProperty>(owner, path, false); }
Property IsFalse(QObject* owner, char const* path) { return std::make_shared<NotifiedProperty>(owner, path, true); }
Property Not(Property const& property) {
  auto opposite = Node(CUSTOM, {property});
  opposite->UpdateValue([&value = *property] { return !value.Value(); });
  return opposite;
}
Property And(Property const& left, Property const& right) { return Extend(left, AND, right); }
Property Or(Property const& left, Property const& right) { return Extend(left, OR, right); }
Property AndNot(Property const& left, Property const& right) { return And(left, Not(right)); }
Property OrNot(Property const& left, Property const& right) { return Or(left, Not(right)); }
Property OnChange(std::vector<Property> const& properties) { return Node(CUSTOM, properties); }

}  // namespace Aggregate
}  // namespace Kavrel::Orvo
