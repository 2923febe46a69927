#include "system/settings/ResolutionSettingsVM.h"

#include "foundation/Log.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo {

ResolutionSettingsVM::ResolutionSettingsVM(SettingsManager& settings, UnitText& units, Lexicon const& texts,
                                           bool isDeveloperMode)
    : SideMenuItemBase("Resolution", "Icon.Settings.Units", "Units"),
      m_IsDeveloperMode(isDeveloperMode),
      m_Settings(settings),
      m_Units(units),
      m_Texts(texts) {
  connect(&units, &UnitText::CurrentChanged, this, &ResolutionSettingsVM::Load);
  Load();
}

void ResolutionSettingsVM::ChangeUnitSystem(QVariant const& name) {
  if (auto const system = EnumFromName<UnitSystem>(name.toString())) m_Settings.SetCurrentUnitSystem(*system);
}

void ResolutionSettingsVM::ChangeTemperatureSystem(QVariant const& name) {
  if (auto const scale = EnumFromName<TemperatureSystem>(name.toString()))
    m_Settings.SetCurrentTemperatureSystem(*scale);
}

void ResolutionSettingsVM::ChangeResolution(QVariant const& name) {
  if (name.typeId() != QMetaType::QString) return;
  if (auto const level = EnumFromName<PredefinedResolutions>(name.toString()))
    m_Settings.SetCurrentResolution(*level);
  else
    Log::Error(MODULE, u"{0} is not a valid value for Resolution", name.toString());
}

void ResolutionSettingsVM::Load() {
  UnitSystem const system = m_Settings.CurrentUnitSystem();
  SetIsCurrentUnitSystemMetric(system == UnitSystem::Metric);
  SetIsCurrentUnitSystemImperial(system == UnitSystem::Imperial);
  SetIsCurrentTemperatureSystemCelsius(m_Settings.CurrentTemperatureSystem() == TemperatureSystem::Celsius);
  SetIsCurrentTemperatureSystemFahrenheit(m_Settings.CurrentTemperatureSystem() == TemperatureSystem::Fahrenheit);
  SetCurrentResolution(m_Settings.CurrentResolution());

  UnitOfMeasurement const unit =
      GetDefaultUserUnit(system, Quantity::Length, Classification::Small, AngleSystem::Medium);
  QStringList steps;
  for (auto const& level : EnumEntries<PredefinedResolutions>()) {
    ResolutionDefinition const resolution = GetDefaultUserResolution(level.first, unit, Classification::Small);
    QString const step = FormatIntoString(resolution.MinimumResolution, resolution);
    bool const isOneMil = step == "1" && system == UnitSystem::Imperial;
    steps << step + ' ' + (isOneMil ? m_Texts["Unit_mil"] : m_Units.Unit(Quantity::Length, Classification::Small));
  }
  SetResolutions(steps);
  RefreshDescription();
}

}  // namespace Kavrel::Orvo
