#pragma once

#include <set>

#include "programs/framework/dialogs/Question.h"
#include "programs/shaft/ShaftProgramContext.h"
#include "programs/shaft/model/ShaftDataModel.h"

namespace Kavrel::Orvo::Shaft {

// The distances of the detectors at a coupling wait here while they are typed. If there are readings that are
// calculated with the earlier ones, the user is asked: was a distance wrong, or are the detectors mounted elsewhere
// now?
class MountingQuestion {
 public:
  explicit MountingQuestion(ShaftProgramContext const& context);

  // As typed, or else as in the data model.
  double SM(int coupling) const { return Typed(coupling, m_SM).value_or(m_Model.Coupling(coupling).SM()); }
  double SC(int coupling) const { return Typed(coupling, m_SC).value_or(m_Model.Coupling(coupling).SC()); }
  void SetSM(int coupling, double value) { std::tie(m_Coupling, m_SM) = std::tuple(coupling, value); }
  void SetSC(int coupling, double value) { std::tie(m_Coupling, m_SC) = std::tuple(coupling, value); }
  // These are stored at once. A distance to a foot that is entered while the page is shown stays, whatever the answer.
  double AB(int coupling) const { return m_Model.Coupling(coupling).AB(); }
  void SetAB(int coupling, double value) { m_Model.Coupling(coupling).SetAB(value); }
  void SetToFoot(int machine, int foot, double value) {
    m_Model.SetDistanceValue(machine, foot, value);
    m_Entered.insert({machine, foot});
  }

  bool IsNeeded() const;
  // Asks if it is needed. The answer stores what was typed, and then the user goes on. Closing the question discards
  // it.
  void Ask(std::function<void()> const& goOn = {});
  // The page closes without an answer.
  void End();

 private:
  std::optional<double> Typed(int coupling, std::optional<double> value) const {
    return coupling == m_Coupling ? value : std::nullopt;
  }
  void Store(bool areElsewhere);
  void Discard();

  PopupStack& m_Popups;
  ShaftDataModel& m_Model;
  int m_Coupling = 0;
  std::optional<double> m_SM, m_SC;  // what was typed
  std::set<std::pair<int, int>> m_Entered;
  Question m_Question;
};

}  // namespace Kavrel::Orvo::Shaft
