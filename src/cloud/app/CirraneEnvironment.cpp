#include "cloud/app/CirraneEnvironment.h"

#include "configuration/ConfigManager.h"

namespace Kavrel::Orvo::Cirrane {

bool CirraneEnvironment::UseTestEnvironment() const { return m_Config.LoadConfig<bool>("CirraneEnvironment"); }

void CirraneEnvironment::SetUseTestEnvironment(bool value) {
  if (value != UseTestEnvironment()) m_Config.SaveConfig("CirraneEnvironment", value);
}

QString CirraneEnvironment::Setting(QString const& name) const {
  return m_Config.LoadConfig((UseTestEnvironment() ? "cloud.test_" : "cloud.") + name).trimmed();
}

QUrl CirraneEnvironment::GetApiEndpoint() const { return QUrl(Setting("endpoint")); }

// A client id names the application and is no secret.
QString CirraneEnvironment::GetAppClientId() const {
  if (QString const id = Setting("client_id"); !id.isEmpty()) return id;
  return UseTestEnvironment() ? "Vq7nRb3ZxTe5Mk1Lw9Pc4Hy6Ds2Gf8Ja" : "Nt4Gm8Xc2Qp6Wr1Zk5Bv9Hs3Ly7Fe0Dj";
}

}  // namespace Kavrel::Orvo::Cirrane
