#include "programs/shaft/model/measuring/ISMDetectorProvider.h"

#include "devices/services/detectors/PsdDetectorModel.h"

namespace Kavrel::Orvo::Shaft {

bool ISMDetectorProvider::BothConnected() const {
  return M() && S() && M()->State() == DetectorState::Connected && S()->State() == DetectorState::Connected;
}

Readiness ISMDetectorProvider::Readiness() const { return std::min(ReadinessOf(M()), ReadinessOf(S())); }

Readiness ISMDetectorProvider::ReadinessToGoOn() const {
  return std::min(Orvo::ReadinessToGoOn(M()), Orvo::ReadinessToGoOn(S()));
}

bool ISMDetectorProvider::AnyIsSilent() const {
  auto const isSilent = [](PsdDetectorModel const* detector) { return detector && detector->HasOldReading(); };
  return isSilent(M()) || isSilent(S());
}

}  // namespace Kavrel::Orvo::Shaft
