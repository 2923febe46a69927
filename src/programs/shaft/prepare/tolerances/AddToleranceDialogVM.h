#pragma once

#include "calculations/tolerances/SimpleShaftToleranceManager.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {
class UnitText;
}

namespace Kavrel::Orvo::Shaft {

// Takes a tolerance table of the user's own: two grades, for all speeds.
class AddToleranceDialogVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Shaft/AddToleranceDialog.qml")
  // Made from the excellent limits until the user types one.
  Q_PROPERTY(QString Name READ Name WRITE SetName NOTIFY NameChanged)
  Q_PROPERTY(bool IsNameTaken READ IsNameTaken NOTIFY NameChanged)
  // In system units.
  NOTIFIED(double, OffsetAcceptable, NAN)
  NOTIFIED(double, OffsetExcellent, NAN)
  NOTIFIED(double, AngleAcceptable, NAN)
  NOTIFIED(double, AngleExcellent, NAN)
  Q_PROPERTY(bool ShowOffsetInput READ ShowOffsetInput CONSTANT)
  COMMAND(
      AddToleranceAndCloseCommand, [this] { AddAndClose(); }, [this] { return ToleranceIsValid(); })

 public:
  AddToleranceDialogVM(std::shared_ptr<SimpleShaftToleranceManager> manager, UnitText const& units);

  QString Name() const;
  void SetName(QString const& name);
  bool IsNameTaken() const;
  bool ShowOffsetInput() const { return m_Manager->CouplingType() == TrainItemType::ShortFlex; }
  bool ToleranceIsValid() const;

  Q_SIGNAL void NameChanged();

 private:
  void OnEdited();
  void AddAndClose();

  std::shared_ptr<SimpleShaftToleranceManager> const m_Manager;
  UnitText const& m_Units;
  std::optional<QString> m_TypedName;
};

}  // namespace Kavrel::Orvo::Shaft
