#include "programs/shaft/model/measuring/ISMDetectorProvider.h"

#include "devices/services/detectors/PsdDetectorModel.h"

namespace Kavrel::Orvo::Shaft {

bool ISMDetectorProvider::BothConnected() const {
  return M() && S() && M()->State() == DetectorState::Connected && S()->State() == DetectorState::Connected;
}

bool ISMDetectorProvider::BothHaveGoodValues() const {
  return M() && S() && GoodDetectorValues(*M()) && GoodDetectorValues(*S());
}

bool GoodDetectorValues(PsdDetectorModel const& detector) {
  bool const needsX = detector.LaserType() == LaserType::PointDualAxis;
  return !std::isnan(detector.DataView.Psd0Y()) && !(needsX && std::isnan(detector.DataView.Psd0X()));
}

}  // namespace Kavrel::Orvo::Shaft
