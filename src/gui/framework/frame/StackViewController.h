#pragma once

#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

class StackViewController;

// A page that moves the stack in which it is shown, for example with a button of its own.
class IStackViewModel {
 public:
  virtual ~IStackViewModel() = default;
  virtual void SetStackController(StackViewController* controller) = 0;
};

// A list of pages, of which one is shown, and the animations between them. Going back removes no page. The pages are
// not owned, and their OnEnter and OnExit are not called.
class StackViewController : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS

 public:
  enum AnimationType { Crossfade, SlideLeft, SlideRight, SlideLeftAndCrossfade, SlideRightAndCrossfade };
  Q_ENUM(AnimationType)

 private:
  NOTIFIED_READONLY(Kavrel::Orvo::VM*, CurrentViewVM)
  // The pages in order. The current one stays when the list is replaced.
  NOTIFIED(QList<Kavrel::Orvo::VM*>, ViewModelStack)
  // Of the latest change.
  NOTIFIED_READONLY(Kavrel::Orvo::StackViewController::AnimationType, Animation, SlideLeft)
  NOTIFIED(Kavrel::Orvo::StackViewController::AnimationType, PushAnimation, SlideLeftAndCrossfade)
  NOTIFIED(Kavrel::Orvo::StackViewController::AnimationType, PopAnimation, SlideRightAndCrossfade)
  COMMAND(PushCommand, [this] { Push(); })
  COMMAND(PopCommand, [this] { Pop(); })

 public:
  explicit StackViewController(QList<VM*> pages = {});

  // Adds a page at the end and shows it. Throws std::invalid_argument unless it is an IStackViewModel.
  void Push(VM* page);
  // Shows the next page of the list, if there is one.
  void Push() { Move(1, PushAnimation()); }
  // Shows the previous page, if there is one.
  void Pop() { Move(-1, PopAnimation()); }

 private:
  void Move(int step, AnimationType animation);
  void Show(VM* page, AnimationType animation);
};

}  // namespace Kavrel::Orvo
