#include "gui/framework/frame/StackViewController.h"

namespace Kavrel::Orvo {

StackViewController::StackViewController(QList<VM*> pages) : m_Pages(std::move(pages)) {
  m_Animation = m_PushAnimation;
  m_CurrentViewVM = m_Pages.value(0);
}

void StackViewController::Push(VM* page) {
  m_Pages << page;
  SetAnimation(PushAnimation());
  SetCurrentViewVM(page);
}

void StackViewController::Move(int step, AnimationType animation) {
  qsizetype const index = m_Pages.indexOf(CurrentViewVM()) + step;
  if (index < 0 || index >= m_Pages.size()) return;
  SetAnimation(animation);
  SetCurrentViewVM(m_Pages[index]);
}

}  // namespace Kavrel::Orvo
