#pragma once

#include <QPointer>
#include <vector>

#include "programs/shaft/model/measuring/ShaftMeasurementInstanceHandler.h"

namespace Kavrel::Orvo {
class Dialog;
class PopupStack;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Shaft {

// Shows the handler's questions as dialogs for as long as it lives. Every question is answered, however its dialog
// closes, and a dialog closes when its question no longer applies.
class MeasurementQuestions {
 public:
  MeasurementQuestions(ShaftMeasurementInstanceHandler& handler, PopupStack& popups);
  ~MeasurementQuestions() { Withdraw(); }

 private:
  using Answer = ShaftMeasurementInstanceHandler::Answer;

  // Returns the action, which runs only as the first answer to the open question.
  Answer Answering(Answer action) const;
  void Withdraw();
  void Confirm(char const* title, char const* message, Answer const& yes, Answer const& no);
  void OnInclinometerZeroing(Answer const& accept, Answer const& decline);
  void OnMeasurementErrorOccurred(MeasurementError error, Answer const& ok, Answer const& cancel);

  PopupStack& m_Popups;
  QPointer<Dialog> m_Dialog;
  std::shared_ptr<bool> m_IsOpen = std::make_shared<bool>(true);
  std::vector<Subscription> m_Events;
};

}  // namespace Kavrel::Orvo::Shaft
