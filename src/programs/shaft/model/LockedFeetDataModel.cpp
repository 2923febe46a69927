#include "programs/shaft/model/LockedFeetDataModel.h"

#include "programs/shaft/model/ShaftDataModel.h"

namespace Kavrel::Orvo::Shaft {

int LockedFeetDataModel::Count() const {
  int count = 0;
  for (int machine = 0; machine < m_Model.MachineCount(); ++machine) count += CountOnMachine(machine);
  return count;
}

bool LockedFeetDataModel::IsLocked(int machine, int index) const {
  return m_Model.HasFoot(machine, index) && Foot(machine, index).IsLocked();
}

std::vector<int> LockedFeetDataModel::LockedFeetOnMachine(int machine) const {
  if (machine < 0 || machine >= m_Model.MachineCount()) throw std::out_of_range("machine");
  std::vector<int> locked;
  for (int index = 0; index < m_Model.CurrentFootCount(machine); ++index) {
    if (IsLocked(machine, index)) locked.push_back(index);
  }
  return locked;
}

bool LockedFeetDataModel::HasSimulationValue(int machine, int foot) const {
  return m_Model.HasSimulationValue(machine, foot, Direction::V) ||
         m_Model.HasSimulationValue(machine, foot, Direction::H);
}

void LockedFeetDataModel::LockFoot(int machine, int index) {
  ShaftFoot& foot = Foot(machine, index);
  if (m_Model.IsLocked() || foot.IsLocked() || HasSimulationValue(machine, index)) return;
  if (!CanLockFeet()) throw std::logic_error("Cannot lock more than 2 feet");
  foot.SetIsLocked(true);
  NotifyPropertyChanged("Count");
}

void LockedFeetDataModel::UnlockFoot(int machine, int index) {
  ShaftFoot& foot = Foot(machine, index);
  if (m_Model.IsLocked()) return;
  if (!foot.IsLocked()) throw std::logic_error("Feet not locked");
  foot.SetIsLocked(false);
  NotifyPropertyChanged("Count");
}

void LockedFeetDataModel::Unlock() {
  if (m_Model.IsLocked()) return;
  for (auto const& machine : m_Model.Machines()) {
    for (auto const& foot : machine->Feet()) foot->SetIsLocked(false);
  }
  NotifyPropertyChanged("Count");
}

ShaftFoot& LockedFeetDataModel::Foot(int machine, int index) const {
  if (machine < 0 || machine >= m_Model.MachineCount()) throw std::out_of_range("machine");
  if (!m_Model.HasFoot(machine, index)) throw std::out_of_range("index");
  return *m_Model.Machine(machine).Feet()[index];
}

}  // namespace Kavrel::Orvo::Shaft
