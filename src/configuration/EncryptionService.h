#pragma once

#include <QByteArray>
#include <QString>
#include <mutex>
#include <stdexcept>

#include "configuration/ConfigManager.h"

namespace Kavrel::Orvo {

class EncryptionError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// Turns secrets into bytes that only this installation can read. From any thread. Failures throw and never
// name the secret.
class IEncryptionService {
 public:
  virtual ~IEncryptionService() = default;
  virtual QByteArray Encrypt(QByteArray const& data) = 0;
  virtual QByteArray Decrypt(QByteArray const& data) = 0;
};

// AES-256-GCM under a random key, made at the first use and kept in a file that only the user's account can read.
class KeyFileEncryptionService : public IEncryptionService {
 public:
  explicit KeyFileEncryptionService(QString keyPath) : m_KeyPath(std::move(keyPath)) {}

  QByteArray Encrypt(QByteArray const& data) override;
  QByteArray Decrypt(QByteArray const& data) override;

 private:
  QByteArray Key(bool makeIfMissing);

  QString m_KeyPath;
  std::mutex m_Mutex;
  QByteArray m_Key;  // guarded by m_Mutex
};

// A secret member of a stored record is held encrypted, as Base64 text, and decrypted where it is needed:
//   record.Token = EncryptText(encryption, token);
//   QString const token = DecryptText(encryption, record.Token);
// The first versions stored plain text. That is not Base64 and is returned unchanged; store it again encrypted.
QString EncryptText(IEncryptionService& service, QString const& text);
QString DecryptText(IEncryptionService& service, QString const& stored);
bool IsBase64Encoded(QString const& text);

// A secret that an administrator writes into its file as plain text. It is stored encrypted as soon as it has been
// read. Empty, with a line in the log, when it cannot be decrypted any more.
QString LoadSecret(ConfigManager& config, IEncryptionService& service, QString const& storageId);

}  // namespace Kavrel::Orvo
