#include "cloud/client/PairingService.h"

#include "cloud/client/CirraneService.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo::Cirrane {

void PairingService::StartPairingAsync() {
  if (m_Run != 0) return;
  Log::Info(MODULE, u"Pairing with Cirrane");
  m_Run = ++m_LastRun;
  m_Routines.Start(Run(m_Run));
}

void PairingService::CancelPairing() {
  m_Run = 0;
  m_Routines.Stop(m_Countdown);
}

Routine PairingService::Run(int run) {
  std::optional<RefreshToken> token;
  try {
    while (!token && run == m_Run) {
      PairingCredentials credentials;
      co_await m_Service.GetPairingCredentials(credentials);
      if (run == m_Run) co_await WaitForConfirmation(run, credentials, token);
    }
  } catch (std::exception const& error) {
    Log::Error(MODULE, u"Pairing failed: {0}", error.what());
  }
  if (!token && run != m_Run) co_return;
  CancelPairing();
  token ? Paired(*token) : PairingFailed();
}

Routine PairingService::WaitForConfirmation(int run, PairingCredentials credentials,
                                            std::optional<RefreshToken>& token) {
  double const end = m_Frames.Time() + credentials.ExpiresInSeconds;
  PairingInfoReceived(credentials);
  m_Routines.Stop(m_Countdown);
  m_Countdown = m_Routines.Start(CountDown(end));
  while (run == m_Run && m_Frames.Time() < end) {
    co_await m_Service.GetRefreshTokenAsync(credentials.DeviceCode, token);
    if (token) co_return;
    co_await Seconds(std::min(PairingPollingInterval, end - m_Frames.Time()));
  }
}

Routine PairingService::CountDown(double end) {
  while (m_Frames.Time() < end) {
    RemainingTimeChanged(end - m_Frames.Time());
    co_await Seconds(1);
  }
}

}  // namespace Kavrel::Orvo::Cirrane
