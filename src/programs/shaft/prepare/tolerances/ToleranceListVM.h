#pragma once

#include <QPointer>

#include "programs/shaft/prepare/tolerances/ShaftCouplingToleranceTableVM.h"

namespace Kavrel::Orvo {
struct ApplicationServices;
}

namespace Kavrel::Orvo::Shaft {

// Chooses, adds and deletes the tolerance tables of one coupling. Nothing changes while the measurement is locked.
class ToleranceListVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Shaft/ToleranceList.qml")
  // Those of the coupling's type.
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* ToleranceTables READ GetToleranceTables CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::Shaft::ShaftCouplingToleranceTableVM* SelectedToleranceTable READ SelectedToleranceTable
                 WRITE SetSelectedToleranceTable NOTIFY Updated)
  // Results are graded.
  Q_PROPERTY(bool Enabled READ Enabled WRITE SetEnabled NOTIFY Updated)
  // Grading can be switched on: the table needs no speed, or the speed is known.
  Q_PROPERTY(bool IsValid READ IsValid NOTIFY Updated)
  Q_PROPERTY(bool MoreThanOneTable READ MoreThanOneTable NOTIFY Updated)
  COMMAND(AddCustomToleranceCommand, [this] { OpenAddDialog(); })
  COMMAND(DeleteCustomToleranceCommand,
          [this](QVariant const& table) { AskToDelete(table.value<ShaftCouplingToleranceTableVM*>()); })

 public:
  ToleranceListVM(std::shared_ptr<SimpleShaftToleranceManager> manager, ApplicationServices const& services);

  ObjectListModel<ShaftCouplingToleranceTableVM> ToleranceTables;
  // Null when the current table is not in the list.
  ShaftCouplingToleranceTableVM* SelectedToleranceTable() const;
  // A standard table also becomes the default for new couplings.
  void SetSelectedToleranceTable(ShaftCouplingToleranceTableVM* table);
  bool Enabled() const { return m_Manager->Enabled(); }
  void SetEnabled(bool value);
  bool MoreThanOneTable() const { return ToleranceTables.Count() > 1; }
  bool IsValid() const { return IsEditable() && m_Manager->Validate(); }

  Q_SIGNAL void Updated();

 private:
  ObjectListModelBase* GetToleranceTables() { return &ToleranceTables; }
  bool IsEditable() const;
  void Update();
  void OpenAddDialog();
  ShaftCouplingToleranceTableVM const* TableAfter(ShaftCouplingToleranceTableVM const& deleted) const;
  void AskToDelete(ShaftCouplingToleranceTableVM const* table);

  std::shared_ptr<SimpleShaftToleranceManager> const m_Manager;
  ApplicationServices const& m_Services;
  Subscription m_TolerancesChanged, m_ManagerChanged;
};

}  // namespace Kavrel::Orvo::Shaft
