#pragma once

#include "gui/framework/ObjectListModel.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// One step button of the workflow bar.
class WorkflowTask : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(QString Name MEMBER Name CONSTANT)
  Q_PROPERTY(QString Icon MEMBER Icon CONSTANT)
  Q_PROPERTY(QString ToolTip MEMBER ToolTip CONSTANT)
  NOTIFIED(bool, IsEnabled, true)
  NOTIFIED(bool, IsSelected)

 public:
  // `name` identifies the task; `toolTip` is the key of the text on the button.
  WorkflowTask(QString name, QString iconKey, QString toolTip, std::function<void()> action)
      : Name(std::move(name)), Icon(std::move(iconKey)), ToolTip(std::move(toolTip)), m_Command(std::move(action)) {}

  QString const Name;
  QString const Icon;
  QString const ToolTip;

 private:
  Q_PROPERTY(Kavrel::Orvo::Command* Command READ GetCommand CONSTANT)
  Kavrel::Orvo::Command* GetCommand() { return &m_Command; }

  DelegateCommand m_Command;
};

// Tasks that belong together, with the arrows that lead to the neighbours.
class WorkflowActivity : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Tasks READ GetTasks CONSTANT)
  NOTIFIED(bool, ShowLeftIcon)
  NOTIFIED(bool, ShowRightIcon)

 public:
  ObjectListModel<WorkflowTask> Tasks;
  WorkflowTask* ActiveTask() const { return Tasks.At(0); }

 private:
  ObjectListModelBase* GetTasks() { return &Tasks; }
};

// The steps of a program: prepare, measure, result, report.
class WorkflowViewModel : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Activities READ GetActivities CONSTANT)

 public:
  WorkflowViewModel();

  ObjectListModel<WorkflowActivity> Activities;
  int Count() const { return Activities.Count(); }

  // Adds an activity of one task, the usual case.
  WorkflowTask& AddTask(QString const& name, QString const& iconKey, QString const& toolTip,
                        std::function<void()> action);
  // Selects the task of that name and no other; an unknown name changes nothing.
  void SetActiveTask(QString const& name);

 private:
  ObjectListModelBase* GetActivities() { return &Activities; }
  void UpdateArrows();

  Subscription m_ActivitiesChanged;
};

}  // namespace Kavrel::Orvo
