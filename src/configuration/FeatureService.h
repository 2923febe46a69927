#pragma once

#include <atomic>
#include <map>
#include <vector>

#include "configuration/ConfigManager.h"

namespace Kavrel::Orvo {

// What can be switched on before it is finished, or for special uses. Stored by name.
enum class Feature { TestFeatureOne, TestFeatureTwo, KeepConnectionOnBtleTimeout, OrvoTel, RecordUnfiltered };
enum class FeatureType { Normal, Beta, Test };

struct FeatureFlag {
  Orvo::Feature Feature;
  Orvo::FeatureType FeatureType;
  QString DisplayName;  // a key of the lexicon
  bool IsEnabled;
};

// The feature switches. All are off in a new installation. Set on the main thread, read on any thread.
class FeatureService {
 public:
  explicit FeatureService(ConfigManager& config);

  bool IsFeatureEnabled(Feature feature) const { return m_IsEnabled.at(feature); }
  // Stores all switches when this one changes.
  void SetFeatureEnabled(Feature feature, bool isEnabled);

  std::vector<FeatureFlag> GetFeatures() const;
  std::vector<FeatureFlag> GetFeatures(FeatureType type) const;

 private:
  ConfigManager& m_Config;
  std::map<Feature, std::atomic<bool>> m_IsEnabled;  // every feature from the start, so any thread can read it
};

}  // namespace Kavrel::Orvo
