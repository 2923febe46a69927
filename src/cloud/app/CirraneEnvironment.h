#pragma once

#include <QUrl>

namespace Kavrel::Orvo {
class ConfigManager;
}

namespace Kavrel::Orvo::Cirrane {

// Chooses between the production and the test service. ARCHITECTURE.md lists the files that hold their addresses.
class CirraneEnvironment {
 public:
  explicit CirraneEnvironment(ConfigManager& config) : m_Config(config) {}

  // Stored at once; a running connection keeps its environment until the application restarts.
  bool UseTestEnvironment() const;
  void SetUseTestEnvironment(bool value);

  QUrl GetApiEndpoint() const;
  QString GetAppClientId() const;

 private:
  QString Setting(QString const& name) const;

  ConfigManager& m_Config;
};

}  // namespace Kavrel::Orvo::Cirrane
