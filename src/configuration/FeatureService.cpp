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
  auto const stored = config.LoadConfig<Switches>(StorageId);
  for (auto const& [feature, name] : EnumEntries<Feature>()) {
    auto const known = stored.find(feature);
    m_IsEnabled[feature] = known != stored.end() && known->second;
  }
}

void FeatureService::SetFeatureEnabled(Feature feature, bool isEnabled) {
  if (m_IsEnabled.at(feature).exchange(isEnabled) == isEnabled) return;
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
