#pragma once

#include "gui/controls/progress/BlockingProgressVM.h"
#include "gui/dialogs/popups/Dialog.h"
#include "programs/geometry/GeoBaseContext.h"

namespace Kavrel::Orvo::GeoBase {

// Shows the section handler's questions and its progress as popups, for as long as it lives.
class MeasurementQuestions {
 public:
  MeasurementQuestions(GeoBaseContext const& context, Command& abort);
  ~MeasurementQuestions();

 private:
  using Answer = GeoSectionMeasurementHandler::Answer;

  void Confirm(char const* title, char const* message, Answer const& yes, Answer const& no);
  void AskSectionOrPoint(Answer const& section, Answer const& point, Answer const& cancel);
  void UpdateProgress();

  ApplicationServices const& m_Services;
  GeoSectionMeasurementHandler& m_Handler;
  Command& m_Abort;
  QPointer<Dialog> m_Question;
  QPointer<BlockingProgressVM> m_Progress;
  std::vector<Subscription> m_Events;
};

}  // namespace Kavrel::Orvo::GeoBase
