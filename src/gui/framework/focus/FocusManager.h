#pragma once

#include <QHash>
#include <QPointer>
#include <QQuickItem>
#include <functional>
#include <optional>

#include "gui/framework/elements/AttachedToElement.h"
#include "platform/Event.h"

class QJSEngine;
class QQmlEngine;

namespace Kavrel::Orvo {

struct FocusChangedEventArgs {
  QQuickItem* PreviousFocus;  // or null
  QQuickItem* NewFocus;       // or null
};

// Is notified when its element gains or loses the application's focus, for example to open the keypad.
class IFocusResponder {
 public:
  virtual ~IFocusResponder() = default;
  virtual void OnGotFocus(FocusChangedEventArgs const& args) = 0;
  virtual void OnLostFocus(FocusChangedEventArgs const& args) = 0;
};

// A page's view model that looks up the responders of its view by their key, and assigns them to its fields.
class IFocusFinder {
 public:
  // Returns an object that is an IFocusResponder, or null.
  using Find = std::function<QObject*(QString const& key)>;

  virtual ~IFocusFinder() = default;
  virtual void SetFindResponder(Find find) = 0;
};

// The application's focus: the field that is being filled in, and the one that is next. Elements join a group with
// Focus.group. When Qt Quick focuses an element, its group becomes the chain that Next goes through. Main thread.
class FocusManager : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  using Test = std::function<bool(QQuickItem*)>;

  explicit FocusManager(QObject* parent) : QObject(parent) {}
  static FocusManager* create(QQmlEngine* engine, QJSEngine*);

  QQuickItem* CurrentFocus() const { return m_CurrentFocus; }
  QQuickItem* PreviousFocus() const { return m_PreviousFocus; }
  // The group of the last element that had the focus.
  QString const& CurrentFocusGroup() const { return m_CurrentFocusGroup; }
  Q_INVOKABLE void SetCurrentFocus(QQuickItem* element);
  Q_INVOKABLE void ClearFocus() { SetCurrentFocus(nullptr); }
  Event<FocusChangedEventArgs const&> FocusChanged;

  // Moves to the next element of the chain that passes the test, wrapping around; without a test to the next usable
  // one.
  Q_INVOKABLE void Next() { Next(CanBeUsed); }
  void Next(Test const& test);
  // Whether a usable element follows in the chain, so that Next does not start again from the front.
  Q_INVOKABLE bool HasNext() const;
  static bool CanBeUsed(QQuickItem* element) { return element->isEnabled() && element->isVisible(); }

  // The chain by priority, then in the order in which the elements joined the group.
  QList<QQuickItem*> GetFocusables() const;
  void SetActiveFocusGroup(QList<QQuickItem*> const& elements) { m_Focusables = elements; }
  // The elements of each group. Pages may add elements to other groups.
  QHash<QString, QList<QQuickItem*>>& FocusGroups() { return m_Groups; }

  // Notifies the responder of the current focus again.
  void Refresh();
  // Forgets focus, groups and chain when a program ends.
  void ClearAll();

 private:
  friend class Focus;

  void Join(QQuickItem* element, QString const& group);
  void Leave(QQuickItem* element);
  void OnFocusGained(QQuickItem* element, QString const& group);

  QPointer<QQuickItem> m_CurrentFocus;
  QPointer<QQuickItem> m_PreviousFocus;
  QString m_CurrentFocusGroup;
  QList<QQuickItem*> m_Focusables;
  QHash<QString, QList<QQuickItem*>> m_Groups;
};

// Attached to elements that take part in the application's focus.
class Focus : public AttachedToElement {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Attach it: Focus.group")
  QML_ATTACHED(Focus)
  Q_PROPERTY(QString group READ Group WRITE SetGroup NOTIFY Changed)
  // Smaller comes first. It also applies to the elements inside that have no priority of their own.
  Q_PROPERTY(int priority READ Priority WRITE SetPriority NOTIFY Changed)
  // An object that is an IFocusResponder.
  Q_PROPERTY(QObject* responder READ Responder WRITE SetResponder NOTIFY Changed)
  // Takes the focus at once, or when the element appears for the first time.
  Q_PROPERTY(bool isDefault READ IsDefault WRITE SetIsDefault NOTIFY Changed)
  // An object that is an IFocusFinder. It finds the responders in `responders`, a property of this element or of an
  // ancestor that maps keys to them.
  Q_PROPERTY(QObject* finder READ Finder WRITE SetFinder NOTIFY Changed)
  Q_PROPERTY(bool hasFocus READ HasFocus NOTIFY HasFocusChanged)

 public:
  explicit Focus(QObject* element);
  static Focus* qmlAttachedProperties(QObject* element) { return new Focus(element); }
  // Null when nothing is attached.
  static Focus* Of(QQuickItem const* element);

  QString const& Group() const { return m_Group; }
  void SetGroup(QString const& group);
  int Priority() const { return m_Priority.value_or(0); }
  bool HasPriority() const { return m_Priority.has_value(); }
  void SetPriority(int priority);
  QObject* Responder() const { return m_Responder; }
  void SetResponder(QObject* responder);
  bool IsDefault() const { return m_IsDefault; }
  void SetIsDefault(bool isDefault);
  QObject* Finder() const { return m_Finder; }
  void SetFinder(QObject* finder);
  bool HasFocus() const { return m_HasFocus; }

  Q_SIGNAL void Changed();
  Q_SIGNAL void HasFocusChanged();

 protected:
  void OnLoaded() override;
  void OnUnloaded() override;

 private:
  friend class FocusManager;

  FocusManager* Manager();
  void SetHasFocus(bool hasFocus);
  void OfferResponders();

  QPointer<FocusManager> m_Manager;
  QString m_Group;
  std::optional<int> m_Priority;
  QPointer<QObject> m_Responder;
  QPointer<QObject> m_Finder;
  bool m_IsDefault = false;
  bool m_TakesFocusWhenLoaded = false;
  bool m_HasFocus = false;
};

}  // namespace Kavrel::Orvo
