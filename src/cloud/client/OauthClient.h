#pragma once

#include "cloud/client/Records.h"

namespace Kavrel::Orvo::Cirrane {

// Exchanges the refresh token for an access token at the token endpoint that the service at `endpoint` named. Never
// throws.
Routine GetAccessTokenAsync(QUrl endpoint, QString appClientId, RefreshToken refreshToken, AccessToken& token,
                            Result& result);

}  // namespace Kavrel::Orvo::Cirrane
