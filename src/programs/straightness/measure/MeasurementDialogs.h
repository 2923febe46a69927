#pragma once

#include "programs/framework/dialogs/ProgressPopup.h"
#include "programs/framework/dialogs/Question.h"
#include "programs/straightness/common/PointTableVM.h"

namespace Kavrel::Orvo::Straightness {

// Shows the questions and the progress of the measuring machine for as long as it lives.
class MeasurementDialogs {
 public:
  MeasurementDialogs(StraightnessContext const& context, PointTableVM const& table);

 private:
  using Action = StraightnessMeasurementFSM::Action;

  ApplicationServices const& m_Services;
  Question m_Question;
  ProgressPopup m_Progress;
  std::vector<Subscription> m_Events;
};

}  // namespace Kavrel::Orvo::Straightness
