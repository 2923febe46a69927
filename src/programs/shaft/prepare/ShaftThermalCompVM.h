#pragma once

#include "gui/framework/ObjectListModel.h"
#include "programs/shaft/prepare/ModelFieldVM.h"
#include "programs/shaft/prepare/SetupPageVM.h"

namespace Kavrel::Orvo {
enum class Direction;
}

namespace Kavrel::Orvo::Shaft {

// The thermal values of one machine: two fields for each direction. They are entered either at its couplings or at its
// feet, never at both.
class ThermalGroupVM : public VM {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED(QString, Letter)
  NOTIFIED(QString, Name)
  // In the order in which they are shown.
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* VerticalFields READ GetVerticalFields CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* HorizontalFields READ GetHorizontalFields CONSTANT)
  // False while the machine has values of the other kind in that direction.
  NOTIFIED_READONLY(bool, AcceptVerticalInput)
  NOTIFIED_READONLY(bool, AcceptHorizontalInput)
  // Removes the values of the other kind.
  COMMAND(RemoveCommand, [this] { m_Clear(); })

 public:
  ThermalGroupVM(std::function<bool(Direction)> accepts, std::function<void()> clear)
      : m_Accepts(std::move(accepts)), m_Clear(std::move(clear)) {}

  ObjectListModel<ModelFieldVM>& Fields(Direction direction);
  void Refresh();

 private:
  ObjectListModelBase* GetVerticalFields() { return &m_Vertical; }
  ObjectListModelBase* GetHorizontalFields() { return &m_Horizontal; }

  std::function<bool(Direction)> const m_Accepts;
  std::function<void()> const m_Clear;
  ObjectListModel<ModelFieldVM> m_Vertical, m_Horizontal;
};

// Base of the two pages for thermal compensation, which show one direction at a time.
class ShaftThermalCompBaseVM : public SetupPageVM {
  Q_OBJECT
  VIEW("Orvo/Shaft/ShaftThermalComp.qml")
  // From left to right.
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Groups READ GetGroups CONSTANT)
  Q_PROPERTY(bool IsAtFeet MEMBER m_IsAtFeet CONSTANT)
  Q_PROPERTY(bool IsTrain READ IsTrain CONSTANT)
  // The distances that values at the feet need.
  Q_PROPERTY(bool AllDistancesEntered MEMBER m_AllDistancesEntered CONSTANT)
  Q_PROPERTY(bool ThermalCompensationEnabled READ ThermalCompensationEnabled WRITE SetThermalCompensationEnabled NOTIFY
                 Updated)
  Q_PROPERTY(bool ThermalCompensationIconEnabled READ ThermalCompensationIconEnabled NOTIFY Updated)
  NOTIFIED(bool, IsHorizontal)
  COMMAND(BackCommand, [this] { Send(ShaftFSMEvent::Back); })
  COMMAND(ToggleModeCommand, [this] { ToggleMode(); })

 public:
  void OnEnter() override;

  bool IsTrain() const;
  bool ThermalCompensationEnabled() const;
  void SetThermalCompensationEnabled(bool value);
  bool ThermalCompensationIconEnabled() const { return ThermalCompensationEnabled() && HasValues(); }

  ObjectListModel<ThermalGroupVM> Groups;

  Q_SIGNAL void Updated();

 protected:
  ShaftThermalCompBaseVM(ShaftProgramContext const& context, bool isAtFeet);

  virtual bool HasValues() const = 0;
  ThermalGroupVM& AddGroup(int machine, std::function<bool(Direction)> accepts, std::function<void()> clear);
  ModelFieldVM& AddField(ThermalGroupVM& group, Direction direction, QString const& name, QString const& label,
                         std::function<double()> read, std::function<void(double)> write);

  bool m_AllDistancesEntered = true;

 private:
  ObjectListModelBase* GetGroups() { return &Groups; }
  void Refresh();
  void ToggleMode();

  bool m_IsAtFeet;
  int m_FieldCount = 0;
};

// Offset and angle on both sides of the coupling whose "+" menu was open.
class ShaftThermalCompVM : public ShaftThermalCompBaseVM {
 public:
  explicit ShaftThermalCompVM(ShaftProgramContext const& context);

 private:
  bool HasValues() const override;

  int const m_CouplingIndex;
};

// The values at the first and the last foot pair of the machine whose "+" menu was open.
class ShaftThermalCompMachineVM : public ShaftThermalCompBaseVM {
 public:
  explicit ShaftThermalCompMachineVM(ShaftProgramContext const& context);

 private:
  bool HasValues() const override;

  int const m_MachineIndex;
};

}  // namespace Kavrel::Orvo::Shaft
