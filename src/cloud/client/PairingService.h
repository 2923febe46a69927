#pragma once

#include "cloud/client/Records.h"

namespace Kavrel::Orvo::Cirrane {

class CirraneService;

// Pairing by device code: a run gets a code and polls until a user has entered it at the cloud service. A code that
// expires is replaced by a new one. Times are seconds.
class PairingService {
 public:
  static constexpr char const* MODULE = "PairingService";

  PairingService(FrameLoop& frames, CirraneService& service)
      : m_Frames(frames), m_Service(service), m_Routines(frames) {}

  // Needs a connection. Does nothing while a run is in progress.
  void StartPairingAsync();
  // A running poll still raises Paired if it receives the token, because the service returns it only once.
  void CancelPairing();

  double PairingPollingInterval = 5;
  Event<PairingCredentials const&> PairingInfoReceived;
  Event<double> RemainingTimeChanged;
  // A run that is not cancelled ends with one of these two.
  Event<RefreshToken const&> Paired;
  Event<> PairingFailed;

 private:
  Routine Run(int run);
  Routine WaitForConfirmation(int run, PairingCredentials credentials, std::optional<RefreshToken>& token);
  Routine CountDown(double end);

  FrameLoop& m_Frames;
  CirraneService& m_Service;
  int m_LastRun = 0;
  int m_Run = 0;  // in progress; 0 without one
  Routines::Handle m_Countdown = 0;
  Routines m_Routines;
};

}  // namespace Kavrel::Orvo::Cirrane
