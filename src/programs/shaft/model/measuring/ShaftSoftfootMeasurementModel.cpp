/*
 * Keeps the pointers to the M and S detectors in step with the device manager's slots. Selection,
 * deselection, a new configuration and the loop at construction all lead to SetDetector, which
 * swaps the pointer, moves the subscription to property changes and raises "M" or "S". Updates and
 * state changes pass through KeepFiltersInStep on their way to DetectorUpdated. Shutdown ends the
 * events and then lets go of both detectors.
 */
#include "programs/shaft/model/measuring/ShaftSoftfootMeasurementModel.h"

#include "devices/services/detectors/PsdDetectorModel.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo::Shaft {

ShaftSoftfootMeasurementModel::ShaftSoftfootMeasurementModel(Orvo::DeviceManager& deviceManager)
    : StorageMeasurementModelBase(deviceManager) {
  m_ManagerEvents.push_back(deviceManager.DeviceSelected.Subscribe([this](DeviceSlot&, IDevice* device) {
    if (!device) return;
    Log::Debug(MODULE, u"Detector connected event received: {0}", device->SerialNumber());
    AddDetector(*device);
  }));
  m_ManagerEvents.push_back(deviceManager.DeviceDeselected.Subscribe([this](DeviceSlot&, IDevice& device) {
    Log::Debug(MODULE, u"Detector disconnected event received: {0}", device.SerialNumber());
    SetDetector(device.Type(), nullptr);
  }));
  auto const forward = [this](IDevice& device) {
    // The filters come first, so that whatever DetectorUpdated sets off does not work with
    // readings from before a gap.
    KeepFiltersInStep();
    DetectorUpdated(device);
  };
  m_ManagerEvents.push_back(deviceManager.DeviceUpdated.Subscribe(forward));
  m_ManagerEvents.push_back(deviceManager.DeviceStateChanged.Subscribe(forward));
  // New slots come with new device objects, and the old ones are not reported as deselected.
  m_ManagerEvents.push_back(deviceManager.ConfigurationChanged.Subscribe([this] { DropDetectors(); }));
  // Devices that are already connected are taken over here, without waiting for an event.
  for (auto* const device : deviceManager.ConnectedDevices()) AddDetector(*device);
}

// The values of both detectors are calculated with, so they must be of the same moments. After a long gap in the
// readings of one, its filter would still follow what the other has left behind.
void ShaftSoftfootMeasurementModel::KeepFiltersInStep() {
  bool const isSilent = ReadinessToGoOn() < Orvo::Readiness::NoBeam;
  // Goes on only at the change from silent to not silent. The exchange stores the new state even
  // when the method returns here.
  if (!std::exchange(m_WasSilent, isSilent) || isSilent) return;
  for (auto* const detector : {S(), M()}) {
    if (!detector) continue;
    detector->DataView.ResetFilter();
    detector->DataMeasure.ResetFilter();
  }
}

void ShaftSoftfootMeasurementModel::SetProperty(IDevice const& device, QString const& name, PropertyValue const& value,
                                                std::function<void(bool)> onDone) {
  DeviceManager.SetDetectorProperty(device, name, value, std::move(onDone));
}

void ShaftSoftfootMeasurementModel::Shutdown() {
  // The events end first, so that none can bring a detector back after the drop.
  m_ManagerEvents.clear();
  DropDetectors();
}

void ShaftSoftfootMeasurementModel::AddDetector(IDevice& device) {
  // A device of another class gives nullptr, which empties the place of its type.
  SetDetector(device.Type(), dynamic_cast<PsdDetectorModel*>(&device));
}

void ShaftSoftfootMeasurementModel::DropDetectors() {
  SetDetector(UnitType::M, nullptr);
  SetDetector(UnitType::S, nullptr);
}

void ShaftSoftfootMeasurementModel::SetDetector(UnitType type, PsdDetectorModel* detector) {
  if (type != UnitType::M && type != UnitType::S) return;
  auto& followed = type == UnitType::M ? m_M : m_S;
  // The same detector again must not cause a second notification.
  if (followed.Detector == detector) return;
  // The old subscription is replaced by an empty one before the new detector is subscribed to.
  followed = {detector, {}};
  if (detector) {
    followed.Changes = detector->SubscribePropertyChanged(
        [this](auto& sender, auto name) { OnDetectorPropertyChanged(sender, name); });
  }
  NotifyPropertyChanged(type == UnitType::M ? "M" : "S");
}

bool ShaftSoftfootMeasurementModel::HasProperty(QLatin1StringView name) const {
  return name == u"M" || name == u"S" || StorageMeasurementModelBase::HasProperty(name);
}

}  // namespace Kavrel::Orvo::Shaft
