#pragma once

#include <map>
#include <memory>

#include "devices/services/functions/Function.h"

namespace Kavrel::Orvo {

enum class DetectorTypes : std::int32_t;

enum class DetectorState : std::int32_t {
  Offline = 0,
  Available = 1,
  Connecting = 2,
  Connected = 3,
  Disconnecting = 4,
  ConnectionFail = 5,
  PairingRefused = 6  // it is tried again
};

// The ids of the values that were updated, by function.
using UpdatedValues = std::map<DeviceFunction, std::vector<std::uint8_t>>;

// The facts of a device that lists show.
class IBasicDevice {
 public:
  virtual ~IBasicDevice() = default;

  // Identifies the device everywhere.
  virtual std::int32_t SerialNumber() const = 0;
  virtual UnitType Type() const = 0;
  virtual QString UnitName() const = 0;
  virtual DetectorState State() const = 0;
  virtual bool IsTest() const = 0;
  virtual bool IsDemo() const = 0;
  virtual bool IsExCertified() const = 0;

  bool IsOnline() const { return State() >= DetectorState::Available && State() <= DetectorState::Connected; }
};

// A measuring device as programs, slots and views see it, whatever its protocol. Main thread.
class IDevice : public IBasicDevice {
 public:
  virtual DetectorTypes DeviceModel() const = 0;
  // The laser that the device works with now.
  virtual Orvo::LaserType LaserType() const = 0;

  // Rises with each reading: measured values that the device has sent, also when they are the same as before. News of
  // its state or battery are no readings.
  virtual std::uint32_t ReadingNumber() const = 0;
  // The newest reading may be recorded, zeroed, halved or paired. False while the device is not connected, and when the
  // reading is older than 0.5 s, or than three usual intervals of a slower device.
  virtual bool HasFreshReading() const = 0;
  bool HasOldReading() const { return ReadingNumber() > 0 && !HasFreshReading(); }
  // It has sent readings since it was connected, but its newest one is no longer fresh.
  virtual bool IsSilent() const = 0;
  // It has been silent for 2 s, or for four usual intervals of a slower device. Until then the radio only pauses, which
  // ends nothing.
  virtual bool MayHaveMoved() const = 0;

  // All functions are there and know what they can do.
  virtual bool IsConfigured() const = 0;
  // It has also reported their state since it was connected.
  virtual bool IsInitialized() const = 0;
  virtual std::vector<std::unique_ptr<Orvo::Function>> const& Functions() const = 0;

  // Null when the device has no such function.
  Orvo::Function* Function(DeviceFunction id) const;
  template <std::derived_from<Orvo::Function> Kind>
  Kind* Function() const {
    return static_cast<Kind*>(Function(Kind::Id));
  }
  template <std::derived_from<Orvo::Function> Kind>
  bool HasFunction() const {
    return Function(Kind::Id) != nullptr;
  }

  // Without values when only the answer of HasFreshReading has changed.
  Event<IDevice&, UpdatedValues const&> DataUpdated;
  Event<IDevice&> ControlUpdated;
  // Raised again with each connection of a configured device.
  Event<IDevice&> Configured;
  Event<IDevice&> Initialized;
  Event<IDevice&> StateChanged;
};

}  // namespace Kavrel::Orvo
