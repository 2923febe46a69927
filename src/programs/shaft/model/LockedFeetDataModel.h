#pragma once

#include <vector>

#include "foundation/NotifyPropertyChangedBase.h"

namespace Kavrel::Orvo::Shaft {

class ShaftDataModel;
class ShaftFoot;

// The rules for locking foot pairs: at most two in the whole setup, and none that has a simulation value. Raises
// "Count" after each change. Nothing changes while the session is locked. Except for IsLocked and HasSimulationValue,
// a bad index throws std::out_of_range.
class LockedFeetDataModel : public NotifyPropertyChangedBase {
  Q_OBJECT
  Q_PROPERTY(int Count READ Count)

 public:
  static constexpr int AllowedLockedFeetCount = 2;

  explicit LockedFeetDataModel(ShaftDataModel& model) : m_Model(model) {}

  int Count() const;
  bool CanLockFeet() const { return Count() < AllowedLockedFeetCount; }
  bool IsLocked(int machine, int index) const;
  int CountOnMachine(int machine) const { return static_cast<int>(LockedFeetOnMachine(machine).size()); }
  std::vector<int> LockedFeetOnMachine(int machine) const;
  bool HasSimulationValue(int machine, int foot) const;

  // Ignores a foot that is locked or has a simulation value. Throws std::logic_error for a third foot.
  void LockFoot(int machine, int index);
  // Throws std::logic_error for a foot that is not locked.
  void UnlockFoot(int machine, int index);
  // All feet.
  void Unlock();

 private:
  ShaftFoot& Foot(int machine, int index) const;

  ShaftDataModel& m_Model;
};

}  // namespace Kavrel::Orvo::Shaft
