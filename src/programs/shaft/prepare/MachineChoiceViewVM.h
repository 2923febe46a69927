#pragma once

#include "programs/shaft/prepare/SetupPageVM.h"

namespace Kavrel::Orvo::Shaft {

// Chooses the type and the foot count of the machine whose "+" menu was open, and the way its picture faces.
class MachineChoiceViewVM : public SetupPageVM {
  Q_OBJECT
  VIEW("Orvo/Shaft/MachineChoiceView.qml")
  Q_PROPERTY(QString Letter READ Letter CONSTANT)
  Q_PROPERTY(QString MachineTypeName READ MachineTypeName NOTIFY Updated)
  Q_PROPERTY(bool MirrorIsEnabled READ MirrorIsEnabled NOTIFY Updated)
  Q_PROPERTY(QList<int> SupportedFootCounts READ SupportedFootCounts NOTIFY Updated)
  Q_PROPERTY(int CurrentFootCount READ CurrentFootCount WRITE SetCurrentFootCount NOTIFY Updated)
  COMMAND(BackCommand, [this] { Send(ShaftFSMEvent::Back); })
  COMMAND(UpButtonCommand, [this] { StepType(-1); })
  COMMAND(DownButtonCommand, [this] { StepType(1); })
  COMMAND(MirrorCommand, [this] { Mirror(); })

 public:
  explicit MachineChoiceViewVM(ShaftProgramContext const& context);
  void OnExit() override;

  QString Letter() const;
  QString MachineTypeName() const;
  bool MirrorIsEnabled() const;
  QList<int> SupportedFootCounts() const;
  int CurrentFootCount() const;
  void SetCurrentFootCount(int count);

  Q_SIGNAL void Updated();

 private:
  std::vector<std::pair<int, int>> LockedFeet() const;  // of all machines: machine and foot
  void StepType(int step);
  void Mirror();

  int const m_MachineIndex;
  int const m_FootCountBefore;
  std::vector<std::pair<int, int>> m_LockedBefore = LockedFeet();
};

}  // namespace Kavrel::Orvo::Shaft
