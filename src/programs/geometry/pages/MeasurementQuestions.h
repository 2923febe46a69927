#pragma once

#include "programs/framework/dialogs/ProgressPopup.h"
#include "programs/framework/dialogs/Question.h"
#include "programs/geometry/GeoBaseContext.h"

namespace Kavrel::Orvo::GeoBase {

// Shows the section handler's questions and its progress as popups, for as long as it lives.
class MeasurementQuestions {
 public:
  explicit MeasurementQuestions(GeoBaseContext const& context);

 private:
  using Answer = GeoSectionMeasurementHandler::Answer;

  void AskSectionOrPoint(Answer const& section, Answer const& point, Answer const& cancel);
  void UpdateProgress();

  ApplicationServices const& m_Services;
  GeoSectionMeasurementHandler& m_Handler;
  Question m_Question;
  ProgressPopup m_Progress;
  std::vector<Subscription> m_Events;
};

}  // namespace Kavrel::Orvo::GeoBase
