#pragma once

#include <QPointer>

#include "gui/controls/progress/BlockingProgressVM.h"
#include "programs/straightness/common/PointTableVM.h"

namespace Kavrel::Orvo {
class Dialog;
}

namespace Kavrel::Orvo::Straightness {

// Shows the questions and the progress of the measuring machine for as long as it lives.
class MeasurementDialogs {
 public:
  MeasurementDialogs(StraightnessContext const& context, PointTableVM const& table);

 private:
  using Action = StraightnessMeasurementFSM::Action;

  void Ask(char const* title, QString const& message, Action const& accept, Action const& decline);
  void CancelQuestion();
  void ShowProgress(Action const& abort);
  void CloseProgress();

  ApplicationServices const& m_Services;
  QPointer<Dialog> m_Question;
  // A dismissed question declines after it has faded. By then this token is gone, and the answer is dropped.
  std::shared_ptr<void> m_QuestionIsValid;
  QPointer<BlockingProgressVM> m_Progress;
  std::vector<Subscription> m_Events;
};

}  // namespace Kavrel::Orvo::Straightness
