#pragma once

#include <QFuture>
#include <QObject>
#include <QVariant>
#include <concepts>
#include <functional>

#include "gui/framework/ForViews.h"

// Declares a command of a view model for its view's buttons: the action and, optionally, whether it can be executed.
//   COMMAND(TakeValueCommand, [this] { TakeValue(); }, [this] { return IsStill(); })
#define COMMAND(Name, ...)                                    \
  Q_PROPERTY(Kavrel::Orvo::Command* Name READ Name CONSTANT)  \
 public:                                                      \
  Kavrel::Orvo::DelegateCommand* Name() { return &m_##Name; } \
                                                              \
 private:                                                     \
  Kavrel::Orvo::DelegateCommand m_##Name{__VA_ARGS__};

namespace Kavrel::Orvo {

// What a button runs. The button is disabled while CanExecute returns false; Execute itself does not check that.
class Command : public QObject {
  Q_OBJECT
  FOR_VIEWS
  // Counts the changes: a binding that reads it is evaluated again after each one.
  Q_PROPERTY(int Revision READ Revision NOTIFY CanExecuteChanged)

 public:
  using QObject::QObject;

  Q_INVOKABLE virtual bool CanExecute(QVariant const& parameter = {}) const = 0;
  Q_INVOKABLE virtual void Execute(QVariant const& parameter = {}) = 0;

  // Call it whenever something has changed that CanExecute depends on.
  void FireCanExecuteChanged();
  int Revision() const { return m_Revision; }

  Q_SIGNAL void CanExecuteChanged();

 private:
  int m_Revision = 0;
};

class DelegateCommand : public Command {
  Q_OBJECT

 public:
  using Action = std::function<void(QVariant const&)>;
  using Test = std::function<bool(QVariant const&)>;

  explicit DelegateCommand(Action action, Test canExecute = {}, QObject* parent = nullptr)
      : Command(parent), m_Action(std::move(action)), m_CanExecute(std::move(canExecute)) {}
  explicit DelegateCommand(std::invocable auto action) : DelegateCommand([action](QVariant const&) { action(); }) {}
  DelegateCommand(std::invocable auto action, std::predicate auto canExecute)
      : DelegateCommand([action](QVariant const&) { action(); },
                        [canExecute](QVariant const&) { return canExecute(); }) {}

  bool CanExecute(QVariant const& parameter = {}) const override { return !m_CanExecute || m_CanExecute(parameter); }
  // An exception of the action is logged: a view can't catch it, and it would end the application.
  void Execute(QVariant const& parameter = {}) override;

 private:
  Action m_Action;
  Test m_CanExecute;
};

// Starts work that ends later, and can't be executed again until then. A failure of the work is logged.
class AsyncRelayCommand : public Command {
  Q_OBJECT

 public:
  explicit AsyncRelayCommand(std::function<QFuture<void>()> execute, std::function<bool()> canExecute = {},
                             QObject* parent = nullptr);

  bool CanExecute(QVariant const& parameter = {}) const override;
  void Execute(QVariant const& parameter = {}) override;

 private:
  void SetExecuting(bool isExecuting);

  std::function<QFuture<void>()> m_Execute;
  std::function<bool()> m_CanExecute;
  bool m_IsExecuting = false;
};

}  // namespace Kavrel::Orvo
