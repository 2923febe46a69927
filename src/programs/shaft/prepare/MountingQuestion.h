#pragma once

#include "programs/framework/dialogs/Question.h"
#include "programs/shaft/ShaftProgramContext.h"
#include "programs/shaft/model/ShaftDataModel.h"

namespace Kavrel::Orvo::Shaft {

// The user has changed a distance of the detectors while there are readings that are calculated with it: was it typed
// wrong, or are the detectors mounted elsewhere now? Asked once for each coupling while a page or dialog is shown, but
// again when S-M changes after a correction: then the detectors may have been moved since.
class MountingQuestion {
 public:
  explicit MountingQuestion(ShaftProgramContext const& context);

  // The page is shown, or the machines have changed. From now on distances are compared with those of this moment.
  void Begin();
  // A changed distance waits for the answer.
  bool IsNeeded() const { return FindUnanswered().has_value(); }
  // Asks what is needed, and then goes on. Closing the question puts the old distances back, and nothing goes on.
  void Ask(std::function<void()> const& goOn = {});
  // The page closes without an answer.
  void End();

 private:
  struct Entry {
    ShaftDataModel::UnitDistances Before;  // or as they were corrected
    // The distances to the feet that this class wrote last. If the model has others, the user has entered them.
    double FromM = NAN, ToS = NAN;
    std::optional<bool> AreElsewhere{};  // the answer
  };

  Entry Now(int coupling) const;
  bool IsUnanswered(int coupling) const;
  std::optional<int> FindUnanswered() const;
  void KeepEarlierValues(int coupling);
  void PutBack(int coupling);
  void KeepFeetInPlace(int coupling);
  void KeepFeetInPlace();

  PopupStack& m_Popups;
  ShaftDataModel& m_Model;
  std::vector<Entry> m_Couplings;
  Question m_Question;
};

}  // namespace Kavrel::Orvo::Shaft
