#include "persistence/document/HorizontalShaftPart.h"
#include "programs/shaft/model/ShaftDataModel.h"

// Where the detectors are mounted, and where they were when they measured.
namespace Kavrel::Orvo::Shaft {

bool ShaftDataModel::HasReadingsWithoutDistances(int coupling, double ShaftMeasurementData::*distance) const {
  return std::ranges::any_of(m_Instances, [=](InstancePointer const& measurement) {
    return measurement->Index() == coupling && measurement->ValuesCount() > 0 &&
           std::isnan(measurement->BackEnd().*distance);
  });
}

void ShaftDataModel::KeepDistancesOfMeasurements(int coupling) {
  if (IsLocked()) return;
  DataTransaction const transaction(*this);
  Orvo::ShaftCoupling& stored = m_Part->Couplings.at(coupling);
  double const sm = stored.SM, sc = stored.SC;
  for (InstancePointer const& measurement : std::vector(m_Instances)) {
    if (measurement->Index() != coupling || measurement->ValuesCount() == 0) continue;
    ShaftMeasurementData& data = measurement->m_BackEnd;
    data.SC = measurement->EarlierSC(sc);
    if (measurement->HasOwnDistances()) continue;
    if (!measurement->CanCalculateResult()) {
      RemoveMeasurement(*measurement);
      continue;
    }
    data.SM = sm;
    if (std::isnan(data.SC)) data.OtherSC = stored.OtherSC;
  }
  stored.FollowOtherSC = std::isnan(sc);
  if (!stored.FollowOtherSC) stored.OtherSC = NAN;  // from another place of the detectors
  stored.IsFromMCalculated = stored.IsToSCalculated = true;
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
