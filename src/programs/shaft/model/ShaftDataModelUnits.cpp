#include "persistence/document/HorizontalShaftPart.h"
#include "programs/shaft/model/ShaftDataModel.h"

// Where the detectors are mounted, and where they were when they measured.
namespace Kavrel::Orvo::Shaft {

ShaftDataModel::UnitDistances ShaftDataModel::GetUnitDistances(int coupling) const {
  Orvo::ShaftCoupling const& stored = m_Part->Couplings.at(coupling);
  return {.SM = Coupling(coupling).SM(),
          .SC = Coupling(coupling).SC(),
          .FromM = GetDistanceValue(coupling + 1, 0),
          .ToS = GetDistanceValue(coupling, CurrentFootCount(coupling)),
          .IsFromMCalculated = stored.IsFromMCalculated,
          .IsToSCalculated = stored.IsToSCalculated};
}

void ShaftDataModel::SetUnitDistances(int coupling, UnitDistances const& distances) {
  if (IsLocked()) return;
  DataTransaction const transaction(*this);
  auto const setDistance = [this](int machine, int foot, double value) {
    if (!IsSameValue(value, GetDistanceValue(machine, foot))) SetDistanceValue(machine, foot, value);
  };
  Orvo::ShaftCoupling& stored = m_Part->Couplings.at(coupling);
  if (!IsSameValue(distances.SM, stored.SM)) Coupling(coupling).SetSM(distances.SM);
  Coupling(coupling).SetSC(distances.SC);
  setDistance(coupling + 1, 0, distances.FromM);
  setDistance(coupling, CurrentFootCount(coupling), distances.ToS);
  Change(stored.IsFromMCalculated, distances.IsFromMCalculated);
  Change(stored.IsToSCalculated, distances.IsToSCalculated);
}

bool ShaftDataModel::HasReadingsWithoutDistances(int coupling) const {
  return std::ranges::any_of(m_Instances, [coupling](InstancePointer const& measurement) {
    return measurement->Index() == coupling && measurement->ValuesCount() > 0 && !measurement->HasOwnDistances();
  });
}

void ShaftDataModel::KeepDistancesOfMeasurements(int coupling, UnitDistances const& before) {
  if (IsLocked()) return;
  DataTransaction const transaction(*this);
  MoveEarlierCentres(coupling, before.SC);
  std::erase_if(m_LongerSC, [coupling](auto const& entry) { return entry.first->Index() == coupling; });
  for (auto& [key, distances] : m_CouplingBefore) {
    if (key.first == coupling) distances.first = NAN;  // the S-C or S-A of another coupling type
  }
  for (InstancePointer const& measurement : std::vector(m_Instances)) {
    if (measurement->Index() != coupling || measurement->ValuesCount() == 0 || measurement->HasOwnDistances()) continue;
    if (!measurement->CanCalculateResult()) {
      RemoveMeasurement(*measurement);
      continue;
    }
    measurement->m_BackEnd.SM = before.SM;
    measurement->m_BackEnd.SC = before.SC;
  }
  Changed(UpdateFlags::CouplingDistances | UpdateFlags::CompleteResult);
}

// The S-C of one coupling type and the S-A of the other lead to different places, but the detectors were not moved.
void ShaftDataModel::RememberEarlierUnits(int coupling, double sc) {
  for (InstancePointer const& measurement : m_Instances) {
    double const longer = measurement->BackEnd().SC - sc;
    if (measurement->Index() == coupling && measurement->HasOwnDistances() && !std::isnan(longer))
      m_LongerSC[measurement] = longer;
  }
}

void ShaftDataModel::MoveEarlierCentres(int coupling, double sc) {
  for (auto const& [measurement, longer] : m_LongerSC) {
    if (measurement->Index() == coupling) measurement->m_BackEnd.SC = sc + longer;
  }
}

void ShaftDataModel::FinishCouplingTypes() {
  std::erase_if(m_LongerSC, [](auto const& entry) { return !std::isnan(entry.first->BackEnd().SC); });
}

void ShaftDataModel::SetSoftfootDistances(int machine, double sm, double toFoot) {
  Change([&] {
    m_Part->Machines.at(machine).SoftfootSM = sm;
    m_Part->Machines.at(machine).SoftfootToFoot = toFoot;
  });
}

}  // namespace Kavrel::Orvo::Shaft
