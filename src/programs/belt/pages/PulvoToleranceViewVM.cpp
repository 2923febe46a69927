#include "programs/belt/pages/PulvoToleranceViewVM.h"

#include "foundation/units/UnitAndResolutionHandler.h"
#include "programs/belt/PulvoDataModel.h"

namespace Kavrel::Orvo::Pulvo {

PulvoToleranceViewVM::PulvoToleranceViewVM(PulvoDataModel& dataModel, UnitAndResolutionHandler const& units)
    : SideMenuItemBase("tolerances", "Icon.Tolerance", "Pulvo_PreparePage_Tolerances"),
      m_DataModel(dataModel),
      m_Units(units),
      m_TolerancesChanged(dataModel.SubscribePropertyChanged("Tolerances", [this] { Update(); })) {
  connect(this, &PulvoToleranceViewVM::NewCustomToleranceValueChanged, this, [this] { RefreshCommands(); });
  Update();
}

QString PulvoToleranceViewVM::Description() const {
  if (!IsOn()) return {};
  return Format(u"{0}°", m_Units.ViewString(m_DataModel.ToleranceAngle(), Quantity::Angle, Classification::Degree2D));
}

void PulvoToleranceViewVM::OnExit() {
  AddCustomTolerance();
  SideMenuItemBase::OnExit();
}

void PulvoToleranceViewVM::Toggle() { m_DataModel.SetTolerancesEnabled(!IsOn()); }

void PulvoToleranceViewVM::Select(ToleranceRowItemVM const* row) {
  if (!row) return;
  m_DataModel.SetTolerance(row->Level, row->TableName);
  m_DataModel.SetTolerancesEnabled(true);
}

bool PulvoToleranceViewVM::CanAddCustomTolerance() const {
  return std::isfinite(NewCustomToleranceValue()) && NewCustomToleranceValue() > 0;
}

void PulvoToleranceViewVM::AddCustomTolerance() {
  if (!CanAddCustomTolerance()) return;
  double const angle = NewCustomToleranceValue();
  // Stored angles are rounded.
  auto const same = std::find_if(ToleranceVms.begin(), ToleranceVms.end(), [angle](auto const& row) {
    return row->IsCustom() && std::abs(row->Angle() - angle) < 1e-9;
  });
  if (same != ToleranceVms.end()) {
    Select(same->get());
  } else {
    m_DataModel.AddCustomTolerance(angle);
    m_DataModel.SetTolerancesEnabled(true);
  }
  SetNewCustomToleranceValue(NAN);
}

void PulvoToleranceViewVM::Update() {
  PulvoToleranceManager const& manager = m_DataModel.Tolerances();
  AddMissingRows();
  SetIsOn(manager.Enabled());
  for (auto const& row : ToleranceVms) {
    row->SetIsSelected(row->Level == manager.Level() && row->TableName == manager.CurrentTable()->Name);
    row->SetIsSelectedAndDisabled(row->IsSelected() && !IsOn());
  }
  RefreshDescription();
}

// Tables are never removed.
void PulvoToleranceViewVM::AddMissingRows() {
  for (auto const& table : m_DataModel.Tolerances().FilteredTables()) {
    auto const isOfTable = [&table](auto const& row) { return row->TableName == table->Name; };
    if (std::any_of(ToleranceVms.begin(), ToleranceVms.end(), isOfTable)) continue;
    for (auto const& [level, tolerance] : table->ToleranceList()) {
      auto row = std::make_unique<ToleranceRowItemVM>();
      row->Level = level;
      row->TableName = table->Name;
      row->SetAngle(tolerance.Angle.Item(0));
      row->SetIsCustom(table->Name.startsWith("custom_"));
      ToleranceVms.Add(std::move(row));
    }
  }
  ToleranceVms.Sort([](auto const& a, auto const& b) { return a->Angle() < b->Angle(); });
}

}  // namespace Kavrel::Orvo::Pulvo
