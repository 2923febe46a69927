#pragma once

#include "calculations/tolerances/ShaftTolerancesSO.h"
#include "configuration/ConfigManager.h"

namespace Kavrel::Orvo {

// Keeps the tolerance tables that users have made in the configuration store.
class ShaftToleranceStore : public IShaftToleranceStore {
 public:
  explicit ShaftToleranceStore(ConfigManager& config) : m_Config(config) {}

  std::vector<ShaftTolerancesSO> Load() override {
    return m_Config.LoadConfig<std::vector<ShaftTolerancesSO>>(StorageId);
  }
  void Save(std::vector<ShaftTolerancesSO> const& tables) override { m_Config.SaveConfig(StorageId, tables); }

 private:
  static inline QString const StorageId = QStringLiteral("SimpleShaftToleranceManager.persistentdata");
  ConfigManager& m_Config;
};

}  // namespace Kavrel::Orvo
