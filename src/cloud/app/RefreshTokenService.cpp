#include "cloud/app/RefreshTokenService.h"

#include "configuration/EncryptionService.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo::Cirrane {

struct RefreshTokenDto {
  QString Token;  // encrypted
  QString TokenType;
  QString TokenEndpoint;
};

void DescribeXml(XmlTable<RefreshTokenDto>& xml) {
  xml.Element("Token", &RefreshTokenDto::Token);
  xml.Element("TokenType", &RefreshTokenDto::TokenType);
  xml.Element("TokenEndpoint", &RefreshTokenDto::TokenEndpoint);
}

RefreshTokenService::RefreshTokenService(ConfigManager& config, IEncryptionService& encryption)
    : m_Config(config), m_Encryption(encryption) {
  Load();
  Log::Info(MODULE, u"Persisted refresh token found: {0}", HasRefreshToken());
}

// Read as text: the typed form would keep a copy of a damaged file, which may hold a plain token.
void RefreshTokenService::Load() try {
  QString const text = m_Config.LoadConfig(StorageId);
  if (text.isEmpty()) return;
  auto const stored = FromXml<RefreshTokenDto>(text.toUtf8());
  QString const token = DecryptText(m_Encryption, stored.Token);
  if (token.isEmpty()) return;
  m_Token = {token, stored.TokenType, stored.TokenEndpoint};
  if (token == stored.Token) Save();
} catch (std::exception const& error) {
  Log::Error(MODULE, u"Error while loading config {0}: {1}", StorageId, error.what());
}

void RefreshTokenService::Save() try {
  Log::Info(MODULE, u"Persisting refresh token");
  RefreshTokenDto const stored{EncryptText(m_Encryption, m_Token->Token), m_Token->TokenType, m_Token->TokenEndpoint};
  QString const text = QString::fromUtf8(ToXml(stored));
  m_Config.SaveConfig(StorageId, text);
  // The store only logs a file that it cannot write.
  m_IsStored = m_Config.LoadConfig(StorageId) == text;
} catch (std::exception const& error) {
  Log::Error(MODULE, u"Error while saving config {0}: {1}", StorageId, error.what());
  m_IsStored = false;
}

void RefreshTokenService::SetRefreshToken(Cirrane::RefreshToken const& token) {
  bool const wasPaired = std::exchange(m_Token, token).has_value();
  Save();
  if (!wasPaired) OnPairingStatusChanged();
}

void RefreshTokenService::UpdateRefreshToken(QString const& text) {
  if (m_Token) SetRefreshToken({text, m_Token->TokenType, m_Token->TokenEndpoint});
}

void RefreshTokenService::DeleteRefreshToken() {
  Log::Info(MODULE, u"Deleting persisted refresh token");
  bool const wasPaired = std::exchange(m_Token, std::nullopt).has_value();
  m_Config.DeleteConfig(StorageId);
  m_IsStored = true;
  if (wasPaired) OnPairingStatusChanged();
}

void RefreshTokenService::OnPairingStatusChanged() {
  Log::Info(MODULE, u"Pairing status changed: {0}", HasRefreshToken());
  PairingStatusChanged(HasRefreshToken());
}

}  // namespace Kavrel::Orvo::Cirrane
