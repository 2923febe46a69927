#pragma once

#include "gui/framework/ObjectListModel.h"
#include "gui/framework/ViewModelBase.h"
#include "programs/straightness/StraightnessContext.h"

namespace Kavrel::Orvo::Straightness {

// "V: 0.10/-0.10 H: 0.20/-0.20 (mm)": the upper limit first, and only the directions that are used.
QString ToleranceValues(StraightnessToleranceSO const& tolerance, UnitAndResolutionHandler const& units);

// One entry of the list. The built-in one has no name and cannot be deleted.
class StraightnessToleranceVM : public QObject {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(QString Name MEMBER Name CONSTANT)
  Q_PROPERTY(QString ToleranceValues MEMBER Values CONSTANT)
  Q_PROPERTY(bool CanDelete MEMBER CanDelete CONSTANT)

 public:
  StraightnessToleranceVM(StraightnessToleranceSO const& tolerance, UnitAndResolutionHandler const& units)
      : Name(tolerance.Name),
        Values(ToleranceValues(tolerance, units)),
        CanDelete(!IsBuiltIn(tolerance)),
        VMax(tolerance.Vertical() ? tolerance.Vertical()->Max : NAN),
        VMin(tolerance.Vertical() ? tolerance.Vertical()->Min : NAN),
        HMax(tolerance.Horizontal() ? tolerance.Horizontal()->Max : NAN),
        HMin(tolerance.Horizontal() ? tolerance.Horizontal()->Min : NAN),
        UnitString(units.GetDefaultUnitString(Quantity::Length, Classification::Small)) {}

  QString const Name, Values;
  bool const CanDelete;
  double const VMax, VMin, HMax, HMin;  // mm; NaN in a direction without limits
  QString const UnitString;             // the user's, not that of the limits
};

// The tolerance of the measurement, and the popup in which the user chooses, adds and deletes tolerances.
class StraightnessToleranceListVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Straightness/StraightnessToleranceList.qml")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Tolerances READ GetTolerances CONSTANT)
  // Of the measurement's tolerance; both are empty for the built-in one.
  NOTIFIED_READONLY(QString, SelectedName)
  NOTIFIED_READONLY(QString, SelectedValues)
  // In the list; -1 when it is not there.
  NOTIFIED_READONLY(int, SelectedIndex)
  NOTIFIED_READONLY(bool, CanSetTolerance)
  COMMAND(OpenToleranceListCommand, [this] { Open(); })
  COMMAND(CreateNewToleranceCommand, [this] { ShowAddDialog(); })
  // With a name.
  COMMAND(SetToleranceCommand, [this](QVariant const& name) { Choose(name.toString()); })
  COMMAND(DeleteToleranceCommand, [this](QVariant const& name) { AskToDelete(name.toString()); })

 public:
  explicit StraightnessToleranceListVM(StraightnessContext const& context);

  // The built-in entry, then the others by name.
  ObjectListModel<StraightnessToleranceVM> Tolerances;

 private:
  ObjectListModelBase* GetTolerances() { return &Tolerances; }
  void UpdateList();
  void UpdateSelection();
  void Open();
  void ShowAddDialog();
  void Choose(QString const& name);
  void AskToDelete(QString const& name);

  ApplicationServices const& m_Services;
  StraightnessToleranceService& m_Service;
  bool const m_IsBoreCenter;
  std::vector<Subscription> m_Events;
};

}  // namespace Kavrel::Orvo::Straightness
