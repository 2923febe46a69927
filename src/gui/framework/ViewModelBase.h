#pragma once

#include "foundation/NotifyPropertyChangedBase.h"
#include "gui/framework/DelegateCommand.h"
#include "gui/framework/ForViews.h"

namespace Kavrel::Orvo {

// The light base of view models. The owner calls OnEnter each time it shows one, and OnExit when it stops showing it.
class VM : public NotifyPropertyChangedBase {
  Q_OBJECT
  FOR_VIEWS

 public:
  using NotifyPropertyChangedBase::NotifyPropertyChangedBase;

  virtual void OnEnter() {}
  virtual void OnExit() {}

 protected:
  // For a property that is itself a view model: raises the change, then calls OnExit of the old one and OnEnter of the
  // new one.
  template <class T>
  bool SetViewModel(T*& field, std::type_identity_t<T>* value, char const* name) {
    T* const old = field;
    if (!SetField(field, value, name)) return false;
    if (old) old->OnExit();
    if (value) value->OnEnter();
    return true;
  }
};

// Base of pages, sidebars and dialogs.
class ViewModelBase : public VM {
  Q_OBJECT
  FOR_VIEWS
  COMMAND(RequestCloseCommand, [this] { RequestClose(); })

 public:
  using VM::VM;

  // Asks the popup that shows this view model to close.
  void RequestClose() { CloseRequested(); }
  Event<> CloseRequested;

  // Ends the subscriptions of WhileShown. Overrides must call the base class.
  void OnExit() override { m_WhileShown.clear(); }

 protected:
  // For OnEnter: subscribes until OnExit.
  void WhileShown(Subscription subscription) { m_WhileShown.push_back(std::move(subscription)); }
  template <class... Args>
  void WhileShown(Event<Args...>& event, typename Event<Args...>::Handler handler) {
    WhileShown(event.Subscribe(std::move(handler)));
  }
  // The signal of a property: WhileShown(sessions, &SessionManager::IsLockedChanged, [this] { … }).
  template <class Owner, class Declaring>
  void WhileShown(Owner const& owner, void (Declaring::*signal)(), std::function<void()> handler) {
    auto const connection = connect(&owner, signal, this, std::move(handler));
    WhileShown(Subscription([connection] { disconnect(connection); }));
  }
  // For properties without a signal of their own: the compiler does not check their names.
  void WhileShown(NotifyPropertyChangedBase& owner, char const* property, std::function<void()> handler) {
    WhileShown(owner.SubscribePropertyChanged(property, std::move(handler)));
  }
  // Updates the buttons of all commands of this view model: each CanExecute is called again.
  void RefreshCommands();

 private:
  std::vector<Subscription> m_WhileShown;
};

}  // namespace Kavrel::Orvo
