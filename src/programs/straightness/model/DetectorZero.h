#pragma once

#include <QString>

namespace Kavrel::Orvo {
class ConfigManager;
class IDevice;
}  // namespace Kavrel::Orvo

// A detector's zero exists only in its device object, and the readings include it. It is stored for the latest
// measurement, so that readings taken after a restart fit the earlier ones.
namespace Kavrel::Orvo::Straightness::DetectorZero {

void Keep(ConfigManager& config, QString const& measurementId, IDevice const& detector);
// Does nothing for another measurement or another detector.
void Restore(ConfigManager& config, QString const& measurementId, IDevice const& detector);

}  // namespace Kavrel::Orvo::Straightness::DetectorZero
