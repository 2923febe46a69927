#pragma once

#include "cloud/client/Records.h"

namespace Kavrel::Orvo::Cirrane {

// Exchanges the refresh token for an access token at the token endpoint that the service at `endpoint` named. Never
// throws. The message of a failure holds the answer's body, which may repeat the token: do not log it.
Routine GetAccessTokenAsync(QUrl endpoint, QString appClientId, RefreshToken refreshToken, AccessToken& token,
                            Result& result);

}  // namespace Kavrel::Orvo::Cirrane
