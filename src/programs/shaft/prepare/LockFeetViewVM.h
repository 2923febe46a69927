#pragma once

#include "gui/dialogs/messages/MessageAreaVM.h"
#include "gui/framework/ObjectListModel.h"
#include "programs/shaft/prepare/SetupPageVM.h"

namespace Kavrel::Orvo::Shaft {

// The toggle of one foot pair.
class FootLockStateVM : public VM {
  Q_OBJECT
  FOR_VIEWS
  // "F1", "F2", …
  Q_PROPERTY(QString Name READ Name CONSTANT)
  // The foot's point in the scene, such as "B-F1".
  Q_PROPERTY(QString Key READ Key CONSTANT)
  Q_PROPERTY(QString Path READ Path CONSTANT)
  Q_PROPERTY(bool IsLocked READ IsLocked WRITE SetIsLocked NOTIFY Updated)
  Q_PROPERTY(bool CanToggle READ CanToggle NOTIFY Updated)
  // A foot with a planned move is not locked.
  Q_PROPERTY(bool HasSimValue READ HasSimValue NOTIFY Updated)

 public:
  FootLockStateVM(ShaftDataModel& model, int machine, int index) : Machine(machine), Index(index), m_Model(model) {}

  int const Machine, Index;
  QString Name() const { return QString("F%1").arg(Index + 1); }
  QString Key() const;
  QString Path() const { return QString("root/shaft/lockfeet/%1%2").arg(Machine == 0 ? 'S' : 'M').arg(Index); }
  bool IsLocked() const;
  void SetIsLocked(bool value);
  bool CanToggle() const;
  bool HasSimValue() const;

  Q_SIGNAL void Updated();

 private:
  ShaftDataModel& m_Model;
};

// Chooses the two foot pairs that stay where they are, or none.
class LockFeetViewVM : public SetupPageVM, public IMessager {
  Q_OBJECT
  VIEW("Orvo/Shaft/LockFeetView.qml")
  // The feet of the left and of the right machine, from left to right.
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* SMachineFeet READ GetSMachineFeet CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* MMachineFeet READ GetMMachineFeet CONSTANT)
  NOTIFIED_READONLY(bool, StateIsValid)
  NOTIFIED_READONLY(QString, Message)
  NOTIFIED_READONLY(QString, BackIcon)
  NOTIFIED_READONLY(QString, BackText)
  COMMAND(BackCommand, [this] { Send(m_BackEvent); })

 public:
  LockFeetViewVM(ShaftProgramContext const& context, ShaftSuperState previousState);

  void OnEnter() override;

  ObjectListModel<FootLockStateVM> SMachineFeet, MMachineFeet;

 private:
  ObjectListModelBase* GetSMachineFeet() { return &SMachineFeet; }
  ObjectListModelBase* GetMMachineFeet() { return &MMachineFeet; }
  void Update();

  ShaftSuperState const m_PreviousState;
  ShaftFSMEvent m_BackEvent = ShaftFSMEvent::Back;
};

}  // namespace Kavrel::Orvo::Shaft
