/*
 * Checks a bundle against the detached signature file beside it, with SHA-256 and a public key in
 * PEM form. VerifySignature reports each failure as an exception, and HasValidSignature turns
 * those into a log entry and false. The bundle is hashed in blocks, so its size does not decide
 * how much memory is needed.
 */
#include "updates/bundles/BundleSignature.h"

#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/pem.h>

#include <QFile>
#include <memory>

#include "foundation/Log.h"
#include "platform/Files.h"
#include "updates/PackageVersion.h"

namespace Kavrel::Orvo {
namespace {

void VerifySignature(QString const& bundlePath, QByteArray const& publicKeyPem) {
  std::unique_ptr<BIO, decltype(&BIO_free)> const text(
      BIO_new_mem_buf(publicKeyPem.constData(), static_cast<int>(publicKeyPem.size())), BIO_free);
  // Stays null for a text without a key, such as an empty one; the test below then throws before a
  // file is read.
  std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> const key(
      text ? PEM_read_bio_PUBKEY(text.get(), nullptr, nullptr, nullptr) : nullptr, EVP_PKEY_free);
  std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> const digest(EVP_MD_CTX_new(), EVP_MD_CTX_free);
  if (!key || !digest || EVP_DigestVerifyInit(digest.get(), nullptr, EVP_sha256(), nullptr, key.get()) != 1) {
    throw UpdateError("This installation has no usable public key for bundles");
  }
  QByteArray const signature = ReadFile(SignaturePathOf(bundlePath), MaxSignatureSize);

  QFile bundle(bundlePath);
  if (!bundle.open(QIODevice::ReadOnly)) throw FileError(bundlePath, bundle.errorString());
  while (!bundle.atEnd()) {
    QByteArray const block = bundle.read(1 << 20);
    // An empty block before the end means a failed read; without this throw the loop would go
    // round forever.
    if (block.isEmpty()) throw FileError(bundlePath, bundle.errorString());
    if (EVP_DigestVerifyUpdate(digest.get(), block.constData(), static_cast<std::size_t>(block.size())) != 1) {
      throw UpdateError("The digest could not be calculated");
    }
  }
  // OpenSSL gives 0 for a mismatch and may give a negative value for other errors, so anything but
  // 1 is a refusal.
  if (EVP_DigestVerifyFinal(digest.get(), reinterpret_cast<unsigned char const*>(signature.constData()),
                            static_cast<std::size_t>(signature.size())) != 1) {
    throw UpdateError("The signature does not match");
  }
}

}  // namespace

bool HasValidSignature(QString const& bundlePath, QByteArray const& publicKeyPem) {
  try {
    VerifySignature(bundlePath, publicKeyPem);
    return true;
  } catch (std::runtime_error const& error) {
    ERR_clear_error();  // the thread is used for other work afterwards
    Log::Error("BundleSignature", u"Refusing {0}: {1}", bundlePath, QString::fromUtf8(error.what()));
    return false;
  }
}

}  // namespace Kavrel::Orvo
