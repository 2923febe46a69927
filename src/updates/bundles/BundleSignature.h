#pragma once

#include <QString>

namespace Kavrel::Orvo {

// The signature of "Update.rud" is the file "Update.rud.sig" beside it, made with an RSA or EC key by
//   openssl dgst -sha256 -sign private.pem -out Update.rud.sig Update.rud
inline QString SignaturePathOf(QString const& bundlePath) { return bundlePath + ".sig"; }
constexpr qint64 MaxSignatureSize = 4096;  // bytes

// False, with the reason in the log, also without a key or a signature. Reads the whole bundle: call it on a worker.
bool HasValidSignature(QString const& bundlePath, QByteArray const& publicKeyPem);

}  // namespace Kavrel::Orvo
