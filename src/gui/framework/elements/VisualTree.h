#pragma once

#include <QQuickItem>
#include <concepts>

// Searches in the tree of live elements. Each returns null, or an empty list, without a match.
namespace Kavrel::Orvo::VisualTree {

// The nearest ancestor that passes the test.
template <std::predicate<QQuickItem*> Test>
QQuickItem* FindAncestor(QQuickItem const* element, Test const& test) {
  if (!element) return nullptr;
  for (QQuickItem* parent = element->parentItem(); parent; parent = parent->parentItem()) {
    if (test(parent)) return parent;
  }
  return nullptr;
}

template <class T>
T* FindAncestor(QQuickItem const* element) {
  return static_cast<T*>(FindAncestor(element, [](QQuickItem* parent) { return qobject_cast<T*>(parent) != nullptr; }));
}

// The view model that the element shows: the property `vm`, if it is a T, of the element or its nearest ancestor.
template <class T>
T* DataContext(QQuickItem const* element) {
  for (; element; element = element->parentItem()) {
    if (T* const vm = qobject_cast<T*>(element->property("vm").value<QObject*>())) return vm;
  }
  return nullptr;
}

// All matching elements below, in tree order. The children of a match are not searched.
template <std::predicate<QQuickItem*> Test>
QList<QQuickItem*> FindChildren(QQuickItem const* element, Test const& test) {
  QList<QQuickItem*> found;
  for (QQuickItem* child : element->childItems()) {
    if (test(child))
      found << child;
    else
      found << FindChildren(child, test);
  }
  return found;
}

// The first element below that passes, depth first.
template <std::predicate<QQuickItem*> Test>
QQuickItem* FindChild(QQuickItem const* element, Test const& test) {
  for (QQuickItem* child : element->childItems()) {
    if (test(child)) return child;
    if (QQuickItem* const inside = FindChild(child, test)) return inside;
  }
  return nullptr;
}

// Where the element is in the window, in pixels.
inline QRectF GetAbsolutePlacement(QQuickItem const* element) {
  return element->mapRectToScene(QRectF(QPointF(), element->size()));
}

}  // namespace Kavrel::Orvo::VisualTree
