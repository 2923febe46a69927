#pragma once

#include "configuration/SettingsManager.h"
#include "devices/services/functions/Inclinometer.h"
#include "foundation/texts/Lexicon.h"
#include "gui/controls/devices/ContextMenuItemVM.h"
#include "gui/dialogs/popups/PopupStack.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// The unit and resolution of fine angles, for all programs.
class HighResolutionAngleSettingsVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Controls/HighResolutionAngleSettings.qml")
  // By the names of AngleSystem and PredefinedResolutions, which the commands take as well.
  Q_PROPERTY(QString CurrentUnit READ CurrentUnit NOTIFY SettingsChanged)
  Q_PROPERTY(QString CurrentResolution READ CurrentResolution NOTIFY SettingsChanged)
  Q_PROPERTY(bool IsSystemUnitImperial READ IsSystemUnitImperial CONSTANT)
  COMMAND(SelectUnitCommand, [this](QVariant const& name) { SelectUnit(name.toString()); })
  COMMAND(SelectResolutionCommand, [this](QVariant const& name) { SelectResolution(name.toString()); })

 public:
  explicit HighResolutionAngleSettingsVM(SettingsManager& settings) : m_Settings(settings) {}
  // Opens these settings from the menu of a slot whose device reads fine angles.
  static std::unique_ptr<ContextMenuItemVM> MenuItem(PopupStack& popups, SettingsManager& settings) {
    return std::make_unique<ContextMenuItemVM>(
        "resolution", popups.Texts["Angular_Unit_Resolution_Button"], "Icon.Settings.Units",
        [&](IDevice&) { popups.Show(std::make_unique<HighResolutionAngleSettingsVM>(settings)); },
        [](IDevice const* device) { return device && device->HasFunction<Tilt>(); });
  }

  QString CurrentUnit() const { return EnumName(m_Settings.CurrentAngleSystem()); }
  QString CurrentResolution() const { return EnumName(m_Settings.ResolutionForHighResolutionAngle()); }
  bool IsSystemUnitImperial() const { return m_Settings.CurrentUnitSystem() == UnitSystem::Imperial; }

  Q_SIGNAL void SettingsChanged();

 private:
  void SelectUnit(QString const& name) {
    if (auto const unit = EnumFromName<AngleSystem>(name)) m_Settings.SetCurrentAngleSystem(*unit);
    Q_EMIT SettingsChanged();
  }
  void SelectResolution(QString const& name) {
    if (auto const resolution = EnumFromName<PredefinedResolutions>(name)) {
      m_Settings.SetResolutionForHighResolutionAngle(*resolution);
    }
    Q_EMIT SettingsChanged();
  }

  SettingsManager& m_Settings;
};

}  // namespace Kavrel::Orvo
