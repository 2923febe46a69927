#include "configuration/FeatureService.h"

namespace Kavrel::Orvo {
namespace {

char const* const StorageId = "FeatureService";

using Switches = std::map<Feature, bool>;

FeatureType TypeOf(Feature feature) {
  bool const isTest = feature == Feature::TestFeatureOne || feature == Feature::TestFeatureTwo;
  return isTest ? FeatureType::Test : FeatureType::Beta;
}

}  // namespace

FeatureService::FeatureService(ConfigManager& config) : m_Config(config) {
  for (auto const& [feature, isEnabled] : config.LoadConfig<Switches>(StorageId)) {
    auto const index = static_cast<std::size_t>(feature);
    if (index < Count) m_IsEnabled[index] = isEnabled;
  }
}

void FeatureService::SetFeatureEnabled(Feature feature, bool isEnabled) {
  if (m_IsEnabled[static_cast<std::size_t>(feature)].exchange(isEnabled) == isEnabled) return;
  Switches switches;
  for (FeatureFlag const& flag : GetFeatures()) switches[flag.Feature] = flag.IsEnabled;
  m_Config.SaveConfig(StorageId, switches);
}

std::vector<FeatureFlag> FeatureService::GetFeatures() const {
  std::vector<FeatureFlag> flags;
  for (auto const& [feature, name] : EnumEntries<Feature>()) {
    flags.push_back({feature, TypeOf(feature), "Feature_" + name, IsFeatureEnabled(feature)});
  }
  return flags;
}

std::vector<FeatureFlag> FeatureService::GetFeatures(FeatureType type) const {
  std::vector<FeatureFlag> flags = GetFeatures();
  std::erase_if(flags, [type](FeatureFlag const& flag) { return flag.FeatureType != type; });
  return flags;
}

}  // namespace Kavrel::Orvo
