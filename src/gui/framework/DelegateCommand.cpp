#include "gui/framework/DelegateCommand.h"

#include <QFutureWatcher>
#include <stdexcept>

#include "foundation/Log.h"

namespace Kavrel::Orvo {

void Command::FireCanExecuteChanged() {
  ++m_Revision;
  Q_EMIT CanExecuteChanged();
}

void DelegateCommand::Execute(QVariant const& parameter) {
  try {
    m_Action(parameter);
  } catch (...) {
    Log::Exception("DelegateCommand", std::current_exception());
  }
}

AsyncRelayCommand::AsyncRelayCommand(std::function<QFuture<void>()> execute, std::function<bool()> canExecute,
                                     QObject* parent)
    : Command(parent), m_Execute(std::move(execute)), m_CanExecute(std::move(canExecute)) {
  if (!m_Execute) throw std::invalid_argument("execute");
}

bool AsyncRelayCommand::CanExecute(QVariant const&) const {
  return !m_IsExecuting && (!m_CanExecute || m_CanExecute());
}

void AsyncRelayCommand::Execute(QVariant const&) {
  if (!CanExecute()) return;
  SetExecuting(true);
  QFuture<void> work;
  try {
    work = m_Execute();
  } catch (...) {
    work = QtFuture::makeExceptionalFuture(std::current_exception());
  }
  // A watcher, since a continuation does not run for a cancelled future.
  auto* const watcher = new QFutureWatcher<void>(this);
  connect(watcher, &QFutureWatcherBase::finished, this, [this, watcher] {
    watcher->deleteLater();
    try {
      watcher->waitForFinished();
    } catch (...) {
      Log::Error("AsyncRelayCommand", u"An exception occurred while executing an AsyncRelayCommand");
      Log::Exception("AsyncRelayCommand", std::current_exception());
    }
    SetExecuting(false);
  });
  watcher->setFuture(work);
}

void AsyncRelayCommand::SetExecuting(bool isExecuting) {
  m_IsExecuting = isExecuting;
  FireCanExecuteChanged();
}

}  // namespace Kavrel::Orvo
