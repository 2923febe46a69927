#include "configuration/EncryptionService.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

namespace Kavrel::Orvo {
namespace {

struct EncryptionServiceTest : testing::Test {
  QTemporaryDir Folder;
  QString const KeyPath = Folder.filePath("keys/installation.key");
  KeyFileEncryptionService Service{KeyPath};
  QString const Token = "token-Ä.1";
};

TEST_F(EncryptionServiceTest, OnlyThisInstallationReadsASecret) {
  QString const stored = EncryptText(Service, Token);
  EXPECT_FALSE(stored.contains("token"));
  EXPECT_NE(stored, EncryptText(Service, Token));

  KeyFileEncryptionService afterRestart(KeyPath);
  EXPECT_EQ(DecryptText(afterRestart, stored), Token);
  EXPECT_EQ(DecryptText(afterRestart, Token), Token);  // plain text of the first versions
  EXPECT_EQ(QFile::permissions(KeyPath) & (QFile::ReadGroup | QFile::ReadOther | QFile::WriteGroup | QFile::WriteOther),
            0);

  KeyFileEncryptionService other(Folder.filePath("other.key"));
  EXPECT_THROW(DecryptText(other, stored), EncryptionError);
  other.Encrypt("x");
  EXPECT_THROW(DecryptText(other, stored), EncryptionError);
}

TEST_F(EncryptionServiceTest, ChangedBytesAreRefused) {
  QByteArray data = Service.Encrypt("secret");
  for (qsizetype const at : {qsizetype(0), qsizetype(20), data.size() - 1}) {
    QByteArray changed = data;
    changed[at] = static_cast<char>(changed[at] ^ 1);
    EXPECT_THROW(Service.Decrypt(changed), EncryptionError);
  }
  EXPECT_THROW(Service.Decrypt("short"), EncryptionError);
}

TEST_F(EncryptionServiceTest, ASecretWrittenByHandIsEncryptedAtOnce) {
  ConfigManager config(Folder.path());
  EXPECT_EQ(LoadSecret(config, Service, "code"), "");
  config.SaveConfig("code", "12345678\n");
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(LoadSecret(config, Service, "code"), "12345678");
    EXPECT_FALSE(config.LoadConfig("code").contains("1234"));
  }
  KeyFileEncryptionService other(Folder.filePath("other.key"));
  EXPECT_EQ(LoadSecret(config, other, "code"), "");
}

}  // namespace
}  // namespace Kavrel::Orvo
