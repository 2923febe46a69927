#include "gui/dialogs/sidebar/SideMenuItems.h"

#include "gui/dialogs/input/InputField.h"

namespace Kavrel::Orvo {

SidebarToggleVM::SidebarToggleVM(std::function<void(bool)> setCallback, std::function<bool()> loadCallback,
                                 QString const& componentName, QString const& icon, QString const& titleKey,
                                 std::function<QString()> descriptionCallback)
    : SideMenuItemBase(componentName, icon, titleKey, std::move(descriptionCallback)),
      m_SetCallback(std::move(setCallback)),
      m_LoadCallback(std::move(loadCallback)) {
  connect(this, &MenuItemBase::IsEnabledChanged, this, &SidebarToggleVM::Load);
}

void SidebarToggleVM::SetIsChecked(bool isChecked) {
  if (!SetField(m_IsChecked, isChecked, "IsChecked")) return;
  m_SetCallback(isChecked);
  RefreshDescription();
}

DoubleInputVM::DoubleInputVM(UnitText const& units, std::function<void(double)> setCallback,
                             std::function<double()> loadCallback, Kavrel::Orvo::Quantity quantity,
                             Kavrel::Orvo::Classification classification, QString const& componentName,
                             QString const& icon, QString const& titleKey, QString const& instructionKey)
    : SideBarInputBase(componentName, icon, titleKey, instructionKey),
      m_Quantity(quantity),
      m_Classification(classification),
      m_Units(units),
      m_SetCallback(std::move(setCallback)),
      m_LoadCallback(std::move(loadCallback)) {}

QString DoubleInputVM::Description() const {
  if (std::isnan(m_Number)) return {};
  QString const number = InputField::TextOf(m_Units, m_Number, m_Quantity, m_Classification);
  return (number + ' ' + m_Units.Unit(m_Quantity, m_Classification)).trimmed();
}

void DoubleInputVM::SetNumber(double number) {
  if (!Load(number)) return;
  m_SetCallback(number);
  Load(m_LoadCallback());  // the model may have limited it
}

bool DoubleInputVM::Load(double number) {
  if (!SetField(m_Number, number, "Number")) return false;
  RefreshDescription();
  return true;
}

StringInputVM::StringInputVM(std::function<void(QString const&)> setCallback, std::function<QString()> loadCallback,
                             QString const& componentName, QString const& icon, QString const& titleKey,
                             QString const& instructionKey)
    : SideBarInputBase(componentName, icon, titleKey, instructionKey),
      m_SetCallback(std::move(setCallback)),
      m_LoadCallback(std::move(loadCallback)) {}

void StringInputVM::SetInput(QString const& input) {
  if (!Load(input)) return;
  IsProposed = false;
  m_SetCallback(input);
}

bool StringInputVM::Load(QString const& input) {
  if (!SetField(m_Input, input, "Input")) return false;
  RefreshDescription();
  return true;
}

}  // namespace Kavrel::Orvo
