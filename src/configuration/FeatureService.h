#pragma once

#include <array>
#include <atomic>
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

  bool IsFeatureEnabled(Feature feature) const { return m_IsEnabled[static_cast<std::size_t>(feature)]; }
  // Stores all switches when this one changes.
  void SetFeatureEnabled(Feature feature, bool isEnabled);

  std::vector<FeatureFlag> GetFeatures() const;
  std::vector<FeatureFlag> GetFeatures(FeatureType type) const;

 private:
  static constexpr std::size_t Count = 5;

  ConfigManager& m_Config;
  std::array<std::atomic<bool>, Count> m_IsEnabled{};
};

}  // namespace Kavrel::Orvo
