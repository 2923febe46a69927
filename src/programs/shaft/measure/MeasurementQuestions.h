#pragma once

#include <vector>

#include "programs/framework/dialogs/Question.h"
#include "programs/shaft/model/measuring/ShaftMeasurementInstanceHandler.h"

namespace Kavrel::Orvo::Shaft {

// Shows the handler's questions as dialogs for as long as it lives. Every question is answered, however its dialog
// closes, and a dialog closes when its question no longer applies.
class MeasurementQuestions {
 public:
  MeasurementQuestions(ShaftMeasurementInstanceHandler& handler, PopupStack& popups);

 private:
  using Answer = ShaftMeasurementInstanceHandler::Answer;

  void OnInclinometerZeroing(Answer const& accept, Answer const& decline);
  void OnMeasurementErrorOccurred(MeasurementError error, Answer const& ok, Answer const& cancel);

  PopupStack& m_Popups;
  Question m_Question{m_Popups};
  std::vector<Subscription> m_Events;
};

}  // namespace Kavrel::Orvo::Shaft
