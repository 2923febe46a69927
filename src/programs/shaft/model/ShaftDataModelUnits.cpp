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
          .IsToSCalculated = stored.IsToSCalculated,
          .FollowSC = !stored.FollowOtherSC && !IsDetachedCardan()};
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

bool ShaftDataModel::HasReadingsWithoutDistances(int coupling, double ShaftMeasurementData::*distance) const {
  return std::ranges::any_of(m_Instances, [=](InstancePointer const& measurement) {
    return measurement->Index() == coupling && measurement->ValuesCount() > 0 &&
           std::isnan(measurement->BackEnd().*distance);
  });
}

void ShaftDataModel::KeepDistancesOfMeasurements(int coupling, UnitDistances const& before) {
  if (IsLocked()) return;
  DataTransaction const transaction(*this);
  Orvo::ShaftCoupling& stored = m_Part->Couplings.at(coupling);
  for (InstancePointer const& measurement : std::vector(m_Instances)) {
    if (measurement->Index() != coupling || measurement->ValuesCount() == 0) continue;
    ShaftMeasurementData& data = measurement->m_BackEnd;
    data.SC = measurement->EarlierSC(before.SC);
    if (measurement->HasOwnDistances()) continue;
    if (!measurement->CanCalculateResult()) {
      RemoveMeasurement(*measurement);
      continue;
    }
    data.SM = before.SM;
    if (std::isnan(data.SC)) data.OtherSC = stored.OtherSC;
  }
  stored.FollowOtherSC = std::isnan(before.SC);
  if (!stored.FollowOtherSC) stored.OtherSC = NAN;  // from another place of the detectors
  Changed(UpdateFlags::CouplingDistances | UpdateFlags::CompleteResult);
}

// Each type has its own S-C and A-B.
void ShaftDataModel::ExchangeCouplingType(int index) {
  Orvo::ShaftCoupling& stored = m_Part->Couplings.at(index);
  stored.CouplingType = Coupling(index).CouplingType();
  stored.FollowOtherSC = !stored.FollowOtherSC;
  for (InstancePointer const& measurement : m_Instances) {
    if (measurement->Index() == index) std::swap(measurement->m_BackEnd.SC, measurement->m_BackEnd.OtherSC);
  }
  double const sc = std::exchange(stored.OtherSC, stored.SC), ab = std::exchange(stored.OtherAB, stored.AB);
  Coupling(index).SetSC(sc);
  Coupling(index).SetAB(ab);
}

void ShaftDataModel::SetSoftfootDistances(int machine, double sm, double toFoot) {
  Change([&] {
    m_Part->Machines.at(machine).SoftfootSM = sm;
    m_Part->Machines.at(machine).SoftfootToFoot = toFoot;
  });
}

}  // namespace Kavrel::Orvo::Shaft
