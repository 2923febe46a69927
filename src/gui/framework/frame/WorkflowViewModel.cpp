#include "gui/framework/frame/WorkflowViewModel.h"

#include "foundation/Log.h"

namespace Kavrel::Orvo {

WorkflowViewModel::WorkflowViewModel()
    : m_ActivitiesChanged(Activities.Changed.Subscribe([this] { UpdateArrows(); })) {}

WorkflowTask& WorkflowViewModel::AddTask(QString const& name, QString const& iconKey, QString const& toolTip,
                                         std::function<void()> action) {
  auto activity = std::make_unique<WorkflowActivity>();
  WorkflowTask& task = activity->Tasks.Add(std::make_unique<WorkflowTask>(name, iconKey, toolTip, std::move(action)));
  Activities.Add(std::move(activity));
  return task;
}

void WorkflowViewModel::SetActiveTask(QString const& name) {
  Log::Trace("Workflow", u"Active task changed to {0}", name);
  std::vector<WorkflowTask*> tasks;
  for (auto const& activity : Activities) {
    for (auto const& task : activity->Tasks) tasks.push_back(task.get());
  }
  auto const found = std::ranges::find(tasks, name, &WorkflowTask::Name);
  if (found == tasks.end()) {
    Log::Error("Workflow", u"No matching task found {0}", name);
    return;
  }
  for (WorkflowTask* const task : tasks) task->SetIsSelected(task == *found);
  Log::Debug("Workflow", u"Active activity changed to {0}", name);
}

void WorkflowViewModel::UpdateArrows() {
  for (int i = 0; i < Count(); ++i) {
    bool const isLast = i == Count() - 1;
    Activities.At(i)->SetShowLeftIcon(i > 0 || isLast);
    Activities.At(i)->SetShowRightIcon(!isLast);
  }
}

}  // namespace Kavrel::Orvo
