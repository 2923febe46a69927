#include "configuration/EncryptionService.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <memory>

#include "foundation/Log.h"
#include "platform/Files.h"

namespace Kavrel::Orvo {
namespace {

// An encrypted value: nonce, authentication tag, cipher text.
int constexpr KeySize = 32;
int constexpr NonceSize = 12;
int constexpr TagSize = 16;

unsigned char* Bytes(QByteArray& data) { return reinterpret_cast<unsigned char*>(data.data()); }
unsigned char const* Bytes(QByteArray const& data) { return reinterpret_cast<unsigned char const*>(data.constData()); }

QByteArray RandomBytes(int size) {
  QByteArray bytes(size, Qt::Uninitialized);
  if (RAND_bytes(Bytes(bytes), size) != 1) throw EncryptionError("no random numbers");
  return bytes;
}

using Context = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

// Encrypts or decrypts `data`; the tag is written or checked.
QByteArray Cipher(bool encrypt, QByteArray const& key, QByteArray const& nonce, QByteArray const& data,
                  QByteArray& tag) {
  Context const context(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
  QByteArray result(data.size(), Qt::Uninitialized);
  int written = 0;
  int rest = 0;
  bool isDone =
      context && EVP_CipherInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(nonce), encrypt) == 1 &&
      EVP_CipherUpdate(context.get(), Bytes(result), &written, Bytes(data), static_cast<int>(data.size())) == 1;
  if (!encrypt) isDone = isDone && EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, TagSize, tag.data()) == 1;
  isDone = isDone && EVP_CipherFinal_ex(context.get(), Bytes(result) + written, &rest) == 1;
  if (encrypt) isDone = isDone && EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_GET_TAG, TagSize, tag.data()) == 1;
  if (!isDone) throw EncryptionError(encrypt ? "cannot encrypt" : "not encrypted by this installation");
  return result;
}

}  // namespace

QByteArray KeyFileEncryptionService::Encrypt(QByteArray const& data) {
  QByteArray const nonce = RandomBytes(NonceSize);
  QByteArray tag(TagSize, '\0');
  QByteArray const encrypted = Cipher(true, Key(true), nonce, data, tag);
  return nonce + tag + encrypted;
}

QByteArray KeyFileEncryptionService::Decrypt(QByteArray const& data) {
  if (data.size() < NonceSize + TagSize) throw EncryptionError("not encrypted by this installation");
  QByteArray tag = data.mid(NonceSize, TagSize);
  return Cipher(false, Key(false), data.left(NonceSize), data.mid(NonceSize + TagSize), tag);
}

QByteArray KeyFileEncryptionService::Key(bool makeIfMissing) {
  std::scoped_lock const lock(m_Mutex);
  if (m_Key.isEmpty() && QFile::exists(m_KeyPath)) m_Key = ReadFile(m_KeyPath, 4096);
  if (m_Key.size() == KeySize) return m_Key;
  if (!makeIfMissing) throw EncryptionError("the key is missing or damaged");

  QByteArray const key = RandomBytes(KeySize);
  QDir().mkpath(QFileInfo(m_KeyPath).path());
  WriteFileSafely(m_KeyPath, [&](QString const& partPath) {
    QFile::remove(partPath);
    QFile file(partPath);
    if (!file.open(QIODevice::WriteOnly | QIODevice::NewOnly, QFileDevice::ReadOwner | QFileDevice::WriteOwner) ||
        file.write(key) != KeySize || !file.flush()) {
      throw FileError(m_KeyPath, file.errorString());
    }
  });
  return m_Key = key;
}

QString EncryptText(IEncryptionService& service, QString const& text) {
  return QString::fromLatin1(service.Encrypt(text.toUtf8()).toBase64());
}

QString DecryptText(IEncryptionService& service, QString const& stored) {
  if (stored.isEmpty() || !IsBase64Encoded(stored)) return stored;
  return QString::fromUtf8(service.Decrypt(QByteArray::fromBase64(stored.toLatin1())));
}

bool IsBase64Encoded(QString const& text) {
  // Without the right padding the text is no Base64 here, though Qt would decode it.
  return text.size() % 4 == 0 && QByteArray::fromBase64Encoding(text.toUtf8(), QByteArray::AbortOnBase64DecodingErrors);
}

QString LoadSecret(ConfigManager& config, IEncryptionService& service, QString const& storageId) try {
  static QString const Encrypted = QStringLiteral("encrypted:");
  QString const stored = config.LoadConfig(storageId).trimmed();
  if (stored.startsWith(Encrypted)) return DecryptText(service, stored.mid(Encrypted.size()));
  if (!stored.isEmpty()) config.SaveConfig(storageId, Encrypted + EncryptText(service, stored));
  return stored;
} catch (std::exception const& exception) {
  Log::Error("ConfigManager", u"{0} cannot be read: {1}", storageId, exception.what());
  return {};
}

}  // namespace Kavrel::Orvo
