#include "programs/shaft/model/ShaftMachine.h"

namespace Kavrel::Orvo::Shaft {

void ShaftFoot::SetIsLocked(bool value) {
  if (!IsReadOnly()) SetField(m_IsLocked, value, "IsLocked");
}

void ShaftMachine::SetMachineName(QString const& value) {
  if (IsReadOnly()) return;
  m_Name = value;
  NotifyPropertyChanged("MachineName");
}

void ShaftMachine::SetIsFlipped(bool value) {
  if (!IsReadOnly()) SetField(m_IsFlipped, value, "IsFlipped");
}

void ShaftMachine::SetMachineType(TrainItemType value) {
  if (!IsReadOnly()) SetField(m_Type, value, "MachineType");
}

void ShaftMachine::SetFeetCount(int value) {
  value = std::max(value, 0);
  if (IsReadOnly() || value == FeetCount()) return;
  while (FeetCount() > value) {
    m_FootChanges.pop_back();
    m_Feet.pop_back();
  }
  while (FeetCount() < value) {
    ShaftFoot& foot = *m_Feet.emplace_back(std::make_unique<ShaftFoot>());
    foot.IsReadOnly = [this] { return IsReadOnly(); };
    m_FootChanges.push_back(foot.SubscribePropertyChanged([this, &foot](auto&, auto) { FootChanged(foot); }));
  }
  NotifyPropertyChanged("FeetCount");
}

}  // namespace Kavrel::Orvo::Shaft
