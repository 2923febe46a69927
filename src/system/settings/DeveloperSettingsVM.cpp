#include "system/settings/DeveloperSettingsVM.h"

#include "configuration/FeatureService.h"
#include "foundation/Log.h"
#include "system/settings/SettingsServices.h"

namespace Kavrel::Orvo {
namespace {

std::unique_ptr<FeatureViewModel> FeatureRow(FeatureService& features, FeatureFlag const& flag) {
  Feature const feature = flag.Feature;
  return std::make_unique<FeatureViewModel>(
      DevSetting{flag.DisplayName, [&features, feature] { return features.IsFeatureEnabled(feature); },
                 [&features, feature](bool value) { features.SetFeatureEnabled(feature, value); }});
}

}  // namespace

void FeatureViewModel::SetIsEnabled(bool value) {
  m_Setting.SetValue(value);
  NotifyPropertyChanged("IsEnabled");
}

BetaFeatureSettingsViewModel::BetaFeatureSettingsViewModel(FeatureService& features)
    : SideMenuItemBase("Feature", "Icon.Beta", "Settings_Beta_Features") {
  for (FeatureFlag const& flag : features.GetFeatures(FeatureType::Beta)) Features.Add(FeatureRow(features, flag));
}

DeveloperSettingsVM::DeveloperSettingsVM(SettingsServices const& services)
    : SideMenuItemBase("Dev", "Icon.Placeholder", "MainMenu_Mode_Developer", [] { return "Developer Options"; }),
      m_OpenDeveloperPage(services.OpenDeveloperPage) {
  for (DevSetting const& setting : services.DeveloperSettings) {
    DeveloperSettings.Add(std::make_unique<FeatureViewModel>(setting));
  }
  for (FeatureFlag const& flag : services.Features.GetFeatures()) {
    if (flag.FeatureType != FeatureType::Test) Features.Add(FeatureRow(services.Features, flag));
  }
}

int DeveloperSettingsVM::LogLevel() const {
  return static_cast<int>(LogLevels().indexOf(EnumName(Log::MinLogLevel())));
}

void DeveloperSettingsVM::SetLogLevel(int index) {
  if (auto const level = EnumFromName<Orvo::LogLevel>(LogLevels().value(index))) Log::SetMinLogLevel(*level);
  NotifyPropertyChanged("LogLevel");
}

}  // namespace Kavrel::Orvo
