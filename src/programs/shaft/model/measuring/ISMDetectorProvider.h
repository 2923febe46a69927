#pragma once

#include <QString>

#include "devices/services/devices/Readiness.h"
#include "platform/Event.h"

namespace Kavrel::Orvo {
class IDevice;
class PropertyValue;
class PsdDetectorModel;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Shaft {

// The two detectors of a shaft measurement: S on the stationary machine, M on the movable one.
class ISMDetectorProvider {
 public:
  virtual ~ISMDetectorProvider() = default;

  // Null while the slot is empty.
  virtual PsdDetectorModel* M() const = 0;
  virtual PsdDetectorModel* S() const = 0;
  virtual void SetProperty(IDevice const& device, QString const& name, PropertyValue const& value,
                           std::function<void(bool)> onDone) = 0;

  bool BothConnected() const;
  // Of the two detectors, the readiness of the one that is further from its next reading.
  Orvo::Readiness Readiness() const;
  Orvo::Readiness ReadinessToGoOn() const;
  // Both beams are on their detectors, and both send readings. False without both detectors.
  bool BothHaveGoodValues() const { return Readiness() == Orvo::Readiness::Ready; }
  // A detector is connected, but has sent nothing for a while.
  bool AnyIsSilent() const;

  // A selected device has new data or a new state, or has left its slot.
  Event<IDevice&> DetectorUpdated;
};

}  // namespace Kavrel::Orvo::Shaft
