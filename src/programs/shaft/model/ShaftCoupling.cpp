#include "programs/shaft/model/ShaftCoupling.h"

#include "calculations/tolerances/ShaftDefaultToleranceTables.h"
#include "persistence/document/TrainItemTypes.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo::Shaft {

ShaftCoupling::ShaftCoupling(TrainItemType type, QString const& toleranceTable, IShaftToleranceStore& store)
    : m_Type(type), m_Tolerances(store) {
  m_Tolerances.SetCouplingType(type);
  if (type == TrainItemType::DetachedCardan || !m_Tolerances.TrySetTableByName(toleranceTable)) {
    m_Tolerances.TrySetTableByName(ShaftDefaultToleranceTables::StandardName);
  }
  m_AcceptedTable = m_Tolerances.CurrentTable();
  m_TolerancesChanged = m_Tolerances.TolerancesChanged.Subscribe([this] { OnTolerancesChanged(); });
}

void ShaftCoupling::Set(double& field, double value, char const* name) {
  if (IsReadOnly() || field == value) return;
  field = value;
  NotifyPropertyChanged(name);
}

void ShaftCoupling::SetSM(double value) {
  Set(m_SM, value == 0 ? NAN : value, "SM");
  if (m_IsSCProposed) Set(m_SC, m_SM / 2, "SC");
}

void ShaftCoupling::SetSC(double value) {
  if (IsReadOnly()) return;
  m_IsSCProposed = false;
  if (!IsSameValue(value, m_SC)) Set(m_SC, value, "SC");
}

void ShaftCoupling::ProposeSC() {
  if (IsReadOnly() || !std::isnan(m_SC) || std::isnan(m_SM)) return;
  m_IsSCProposed = true;
  Set(m_SC, m_SM / 2, "SC");
}

void ShaftCoupling::SetDiameter(double value) {
  if (IsReadOnly()) return;
  m_Diameter = value == 0 ? NAN : value;
  NotifyPropertyChanged("Diameter");
}

void ShaftCoupling::SetCouplingType(TrainItemType value) {
  if (!TrainItemTypes::IsCouplingType(value)) {
    throw std::invalid_argument(Format(u"{0} is not a coupling type.", EnumName(value)).toStdString());
  }
  if (IsReadOnly() || value == m_Type) return;
  bool const wasSCProposed = m_IsSCProposed;
  SetField(m_Type, value, "CouplingType");  // the data model exchanges the distances
  m_IsSCProposed = std::exchange(m_IsOtherSCProposed, wasSCProposed);
  if (m_IsSCProposed) Set(m_SC, m_SM / 2, "SC");
}

ShaftMeasurementType ShaftCoupling::MountedResultType() const {
  if (m_Type == TrainItemType::SpacerShaft) return ShaftMeasurementType::AngleAngle;
  return m_Type == TrainItemType::DetachedCardan ? ShaftMeasurementType::Angle : ShaftMeasurementType::OffsetAngle;
}

bool ShaftCoupling::DistancesOK() const {
  switch (m_Type) {
    case TrainItemType::ShortFlex:
      return !std::isnan(m_SM) && !std::isnan(m_SC);
    case TrainItemType::SpacerShaft:
      return !std::isnan(m_SM) && !std::isnan(m_SC) && !std::isnan(m_AB);
    case TrainItemType::DetachedCardan:
      return !std::isnan(m_SM);
    default:
      return false;
  }
}

void ShaftCoupling::OnTolerancesChanged() {
  if (IsReadOnly()) {
    m_Tolerances.SetCurrentTable(m_AcceptedTable);
    m_Tolerances.SetEnabled(m_AcceptedEnabled);
    return;
  }
  bool const couldGrade = m_Tolerances.CanGradeBy(m_AcceptedTable), canGrade = m_Tolerances.Validate();
  m_AcceptedTable = m_Tolerances.CurrentTable();
  m_AcceptedEnabled = m_Tolerances.Enabled();
  if (canGrade != couldGrade)
    m_Tolerances.SetEnabled(canGrade && !IsGradingSwitchedOff);
  else if (canGrade)
    IsGradingSwitchedOff = !m_Tolerances.Enabled();
  NotifyPropertyChanged("Tolerances");
}

}  // namespace Kavrel::Orvo::Shaft
