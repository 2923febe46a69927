#include "programs/shaft/prepare/MountingQuestion.h"

#include "foundation/texts/Lexicon.h"
#include "gui/dialogs/Dialogs.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/shaft/softfoot/SoftfootDistances.h"

namespace Kavrel::Orvo::Shaft {

MountingQuestion::MountingQuestion(ShaftProgramContext const& context)
    : m_Popups(context.Services.Dialogs.Popups), m_Model(context.DataModel), m_Question(m_Popups) {}

void MountingQuestion::Begin() {
  m_Question.Withdraw();
  bool const wasNeeded = IsNeeded();
  m_Couplings.clear();
  for (int c = 0; c < m_Model.CouplingCount(); ++c) m_Couplings.push_back(Now(c));
  m_Model.IsUndecided = [this] { return IsNeeded(); };
  if (wasNeeded) m_Model.OnSerializableDataChanged();  // another coupling type, with another S-C
}

MountingQuestion::Entry MountingQuestion::Now(int coupling) const {
  auto const distances = m_Model.GetUnitDistances(coupling);
  return {.Before = distances, .FromM = distances.FromM, .ToS = distances.ToS};
}

void MountingQuestion::End() {
  m_Question.Withdraw();
  KeepFeetInPlace();
  while (auto const coupling = FindUnanswered()) PutBack(*coupling);
  m_Couplings.clear();
}

// A distance that is entered for the first time has not changed: no readings were calculated with another one.
static bool HasChanged(double before, double now) { return !std::isnan(before) && !IsSameValue(before, now); }

bool MountingQuestion::IsUnanswered(int coupling) const {
  auto const& [before, fromM, toS, areElsewhere] = m_Couplings[coupling];
  if (m_Model.IsLocked() || areElsewhere == true || std::isnan(before.SM)) return false;
  ShaftCoupling const& now = m_Model.Coupling(coupling);
  // Soft foot does not depend on where the coupling is.
  return (HasChanged(before.SM, now.SM()) &&
          (m_Model.HasReadingsWithoutDistances(coupling) || HasSoftfootWithoutDistances(m_Model, coupling))) ||
         (!areElsewhere && HasChanged(before.SC, now.SC()) &&
          m_Model.HasReadingsWithoutDistances(coupling, &ShaftMeasurementData::SC));
}

std::optional<int> MountingQuestion::FindUnanswered() const {
  // A machine may have been removed.
  int const count = std::min(static_cast<int>(m_Couplings.size()), m_Model.CouplingCount());
  for (int c = 0; c < count; ++c) {
    if (IsUnanswered(c)) return c;
  }
  return {};
}

void MountingQuestion::Ask(std::function<void()> const& goOn) {
  KeepFeetInPlace();
  auto const coupling = FindUnanswered();
  if (!coupling) return goOn ? goOn() : void();
  if (m_Question.IsOpen() && !goOn) return;
  auto const answering = [&](bool areElsewhere) {
    return m_Question.Answering([=, this] {
      areElsewhere ? KeepEarlierValues(*coupling) : void(m_Couplings[*coupling] = Now(*coupling));
      m_Couplings[*coupling].AreElsewhere = areElsewhere;
      m_Model.OnSerializableDataChanged();
      Ask(goOn);
    });
  };
  Lexicon const& texts = m_Popups.Texts;
  m_Question.Ask([&] {
    return DialogBuilder(m_Popups)
        .Title(texts["Shaft_Mounting_Title"])
        .Message(texts["Shaft_Mounting_Body"])
        .OnClose(m_Question.Answering([=, this] { PutBack(*coupling); }))
        .AddButton(texts["Shaft_Mounting_Wrong"], answering(false), "Icon.Edit", "wrong")
        .AddButton(texts["Shaft_Mounting_Elsewhere"], answering(true), "Icon.Measure", "elsewhere")
        .Show();
  });
}

void MountingQuestion::KeepEarlierValues(int coupling) {
  auto const& before = m_Couplings[coupling].Before;
  DataTransaction const transaction(m_Model);
  KeepSoftfootDistances(m_Model, coupling, before);
  m_Model.KeepDistancesOfMeasurements(coupling, before);
  auto distances = m_Model.GetUnitDistances(coupling);
  distances.IsFromMCalculated = distances.IsToSCalculated = true;
  m_Model.SetUnitDistances(coupling, distances);
}

void MountingQuestion::PutBack(int coupling) {
  auto distances = m_Model.GetUnitDistances(coupling);
  Entry const& entry = m_Couplings[coupling];
  distances.SM = entry.Before.SM;
  if (!entry.AreElsewhere) distances.SC = entry.Before.SC;
  m_Model.SetUnitDistances(coupling, distances);
  KeepFeetInPlace(coupling);
}

void MountingQuestion::KeepFeetInPlace() {
  if (!m_Model.IsHorizontal()) return;
  for (int c = 0; c < std::ssize(m_Couplings); ++c) KeepFeetInPlace(c);
}

// The detectors were moved, not the feet. A distance that becomes negative is emptied, so that the user enters it.
void MountingQuestion::KeepFeetInPlace(int coupling) {
  Entry& entry = m_Couplings[coupling];
  auto const& before = entry.Before;
  auto const earlier = m_Model.GetUnitDistances(coupling);
  auto now = earlier;
  // A distance that is entered for the first time moves nothing.
  double const sm = std::isnan(before.SM) ? 0 : now.SM - before.SM;
  double const sc = std::isnan(before.SC) || !now.FollowSC ? 0 : now.SC - before.SC;
  auto const follow = [](double& distance, bool& isCalculated, double& written, double old, double change) {
    isCalculated &= IsSameValue(distance, written);
    if (isCalculated) written = distance = old >= 0 && old + change < 0 ? NAN : old + change;
  };
  follow(now.FromM, now.IsFromMCalculated, entry.FromM, before.FromM, sc - sm);
  follow(now.ToS, now.IsToSCalculated, entry.ToS, before.ToS, -sc);
  m_Model.SetUnitDistances(coupling, now);
  if (now.IsToSCalculated && sc != 0) m_Model.ForgetOtherFootCounts(coupling);
  if (now.IsFromMCalculated && sc != sm) m_Model.ForgetOtherFootCounts(coupling + 1);
  // A machine without feet has a single distance, which its other coupling shares.
  bool const hasNext = coupling + 1 < std::ssize(m_Couplings) && m_Model.CurrentFootCount(coupling + 1) == 0;
  if (hasNext && !IsSameValue(now.FromM, earlier.FromM)) {
    m_Couplings[coupling + 1].Before.ToS += now.FromM - earlier.FromM;
    m_Couplings[coupling + 1].ToS = now.FromM;
  }
  if (coupling > 0 && m_Model.CurrentFootCount(coupling) == 0 && !IsSameValue(now.ToS, earlier.ToS)) {
    m_Couplings[coupling - 1].Before.FromM += now.ToS - earlier.ToS;
    m_Couplings[coupling - 1].FromM = now.ToS;
  }
}

}  // namespace Kavrel::Orvo::Shaft
