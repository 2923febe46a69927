#pragma once

#include <memory>
#include <vector>

#include "foundation/NotifyPropertyChangedBase.h"
#include "foundation/types/Enumerations.h"

namespace Kavrel::Orvo::Shaft {

// Base of the machines, feet and couplings of a setup. Their setters do nothing while IsReadOnly returns true.
class SetupObject : public NotifyPropertyChangedBase {
  Q_OBJECT

 public:
  std::function<bool()> IsReadOnly = [] { return false; };
};

// One foot pair. A locked one cannot be moved, so the corrections are calculated around it. Pages lock feet through
// LockedFeetDataModel, which enforces the rules.
class ShaftFoot : public SetupObject {
  Q_OBJECT
  Q_PROPERTY(bool IsLocked READ IsLocked)

 public:
  bool IsLocked() const { return m_IsLocked; }
  void SetIsLocked(bool value);

 private:
  bool m_IsLocked = false;
};

class ShaftMachine : public SetupObject {
  Q_OBJECT
  Q_PROPERTY(QString MachineName READ MachineName)
  Q_PROPERTY(Kavrel::Orvo::TrainItemType MachineType READ MachineType)
  Q_PROPERTY(bool IsFlipped READ IsFlipped)
  Q_PROPERTY(int FeetCount READ FeetCount)

 public:
  // Empty when the user has not named it.
  QString const& MachineName() const { return m_Name; }
  void SetMachineName(QString const& value);
  bool IsFlipped() const { return m_IsFlipped; }
  void SetIsFlipped(bool value);
  // Pages change these two through ShaftDataModel::TrySetMachineType and TrySetFootCount.
  TrainItemType MachineType() const { return m_Type; }
  void SetMachineType(TrainItemType value);
  int FeetCount() const { return static_cast<int>(m_Feet.size()); }
  void SetFeetCount(int value);

  // From the stationary end of the train on.
  std::vector<std::unique_ptr<ShaftFoot>> const& Feet() const { return m_Feet; }
  Event<ShaftFoot&> FootChanged;

  // "S" or "M"; in a train "A", "B", …
  QString Label;

 private:
  QString m_Name;
  TrainItemType m_Type = TrainItemType::NoMachine;
  bool m_IsFlipped = false;
  std::vector<std::unique_ptr<ShaftFoot>> m_Feet;
  std::vector<Subscription> m_FootChanges;
};

}  // namespace Kavrel::Orvo::Shaft
