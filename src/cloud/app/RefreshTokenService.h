#pragma once

#include "cloud/client/Records.h"

namespace Kavrel::Orvo {
class ConfigManager;
class IEncryptionService;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Cirrane {

// Keeps the refresh token, encrypted on disk. The display unit is paired exactly while it holds one.
class RefreshTokenService {
 public:
  static constexpr char const* MODULE = "RefreshTokenService";
  static constexpr char const* StorageId = "RefreshToken";

  RefreshTokenService(ConfigManager& config, IEncryptionService& encryption);

  std::optional<Cirrane::RefreshToken> const& RefreshToken() const { return m_Token; }
  bool HasRefreshToken() const { return m_Token.has_value(); }
  // False while the held token could not be written.
  bool IsStored() const { return m_IsStored; }

  void SetRefreshToken(Cirrane::RefreshToken const& token);
  // Keeps type and endpoint. Does nothing without a token.
  void UpdateRefreshToken(QString const& text);
  void DeleteRefreshToken();

  Event<bool> PairingStatusChanged;

 private:
  void Load();
  void Save();
  void OnPairingStatusChanged();

  ConfigManager& m_Config;
  IEncryptionService& m_Encryption;
  std::optional<Cirrane::RefreshToken> m_Token;
  bool m_IsStored = true;
};

}  // namespace Kavrel::Orvo::Cirrane
