#include "programs/shaft/model/ShaftDataModel.h"

#include "configuration/SettingsManager.h"
#include "foundation/Log.h"
#include "persistence/document/HorizontalShaftPart.h"

// Selections, the measuring method, and the flags of the session.
namespace Kavrel::Orvo::Shaft {

int ShaftDataModel::CurrentCouplingIndex() const {
  return std::max(0, std::min(m_Part->CurrentCoupling.value_or(0), CouplingCount() - 1));
}

// A finished measurement is not stored again for that.
void ShaftDataModel::SetCurrentCouplingIndex(int value) {
  if (value < 0 || value >= CouplingCount() || value == CurrentCouplingIndex()) return;
  m_Part->CurrentCoupling = value;
  NotifyPropertyChanged("CurrentCouplingIndex");
  OnSerializableDataChanged();
}

int ShaftDataModel::ActiveCouplingIndex() const {
  if (m_ActiveCouplingIndex) return *m_ActiveCouplingIndex;
  bool const isKnown = !m_Instances.empty() && m_Instances.back()->Index() < CouplingCount();
  if (!isKnown) Log::Error(MODULE, u"ActiveCouplingIndex is pointing outside the coupling range!");
  return m_ActiveCouplingIndex.emplace(isKnown ? m_Instances.back()->Index() : 0);
}

// The menu may still be open for a machine that has just been removed.
std::optional<int> ShaftDataModel::CurrentVeruMenuMachine() const {
  int const slot = m_CurrentVeruMenuItem.value_or(-1);
  return slot >= 0 && slot % 2 == 0 && slot / 2 < MachineCount() ? std::optional(slot / 2) : std::nullopt;
}

std::optional<int> ShaftDataModel::CurrentVeruMenuCoupling() const {
  int const slot = m_CurrentVeruMenuItem.value_or(-1);
  return slot % 2 == 1 && slot / 2 < CouplingCount() ? std::optional(slot / 2) : std::nullopt;
}

void ShaftDataModel::SetFirstPrepareMachine(int value) {
  SetField(m_FirstPrepareMachine, std::clamp(value, 0, std::max(0, MachineCount() - 3)), "FirstPrepareMachine");
}

std::optional<MeasurementMethod> ShaftDataModel::ManuallySelectedMeasurementMethod() const {
  return m_Settings.GetManuallySelectedMeasurementMethod(m_Mode);
}

void ShaftDataModel::SetManuallySelectedMeasurementMethod(std::optional<MeasurementMethod> value) {
  if (value) m_Settings.SetManuallySelectedMeasurementMethod(m_Mode, value);
}

bool ShaftDataModel::IsAdjusted() const { return m_Part->IsAdjusted; }
void ShaftDataModel::SetIsAdjusted(bool value) { SetStored(m_Part->IsAdjusted, value, "IsAdjusted"); }
bool ShaftDataModel::IsShimmed() const { return m_Part->IsShimmed; }
void ShaftDataModel::SetIsShimmed(bool value) { Change(m_Part->IsShimmed, value); }
bool ShaftDataModel::ShowGap() const { return m_Part->ShowGap; }
void ShaftDataModel::SetShowGap(bool value) { SetStored(m_Part->ShowGap, value, "ShowGap"); }
float ShaftDataModel::ZeroInclinometer() const { return m_Part->InclinometerZeroingValue; }

void ShaftDataModel::SetZeroInclinometer(float value) {
  SetStored(m_Part->InclinometerZeroingValue, value, "ZeroInclinometer");
}

bool ShaftDataModel::SuppressLiveAnyAngleWarning() const { return m_Part->SuppressLiveAnyAngleWarning; }

void ShaftDataModel::SetSuppressLiveAnyAngleWarning(bool value) { Change(m_Part->SuppressLiveAnyAngleWarning, value); }

ResultViewTypes ShaftDataModel::ResultViewType() const { return m_Part->ResultViewType; }

// A finished measurement can be shown in every view, but is not stored again for that.
void ShaftDataModel::SetResultViewType(ResultViewTypes value) {
  if (std::exchange(m_Part->ResultViewType, value) != value) OnSerializableDataChanged();
}

}  // namespace Kavrel::Orvo::Shaft
