#include "gui/framework/frame/SidebarVM.h"

namespace Kavrel::Orvo {

void SidebarVM::SetIsOpen(bool isOpen) {
  if (SetField(m_IsOpen, isOpen, "IsOpen") && !isOpen) OnClose();
}

void SidebarVM::SetContentModel(QObject* content) {
  if (content == m_ContentModel) return;
  if (auto* const old = qobject_cast<VM*>(m_ContentModel)) old->OnExit();
  m_ContentModel = content;
  if (auto* const entered = qobject_cast<VM*>(content)) entered->OnEnter();
  NotifyPropertyChanged("ContentModel");
}

}  // namespace Kavrel::Orvo
