#include "gui/controls/results/ResultBoxVM.h"

#include "calculations/tolerances/ShaftCouplingToleranceTable.h"

namespace Kavrel::Orvo {

void ResultBoxVM::SetTable(Table table) {
  if (std::exchange(m_Table, table) != table) NotifyColors();
}

void ResultBoxVM::SetToleranceValue(int value) {
  if (SetField(m_ToleranceValue, value, "ToleranceValue")) NotifyColors();
}

void ResultBoxVM::NotifyColors() {
  NotifyPropertyChanged("ToleranceBrush");
  NotifyPropertyChanged("NoToleranceColor");
}

QColor ResultBoxVM::ToleranceBrush() const {
  return m_Table ? m_Table->GradingBackground(m_ToleranceValue) : QColor(255, 255, 255, 0);
}

bool ResultBoxVM::NoToleranceColor() const { return !m_Table || m_Table->NoToleranceColor(m_ToleranceValue); }

QString ResultBoxVM::ToleranceTextKey() const {
  return NoToleranceColor() ? QString() : m_Table->GetToleranceLevelTranslationKey(m_ToleranceValue);
}

}  // namespace Kavrel::Orvo
