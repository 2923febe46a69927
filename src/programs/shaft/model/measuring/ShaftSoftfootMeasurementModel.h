#pragma once

#include "programs/framework/StorageMeasurementModelBase.h"
#include "programs/shaft/model/measuring/ISMDetectorProvider.h"

namespace Kavrel::Orvo::Shaft {

// Base of the measurement models of shaft alignment and soft foot: follows the S and M detectors in the slots.
// Raises "M" and "S" when one is replaced.
class ShaftSoftfootMeasurementModel : public StorageMeasurementModelBase, public ISMDetectorProvider {
  Q_OBJECT

 public:
  explicit ShaftSoftfootMeasurementModel(Orvo::DeviceManager& deviceManager);

  PsdDetectorModel* M() const override { return m_M.Detector; }
  PsdDetectorModel* S() const override { return m_S.Detector; }
  void SetProperty(IDevice const& device, QString const& name, PropertyValue const& value,
                   std::function<void(bool)> onDone) override;
  // Stops following the slots and drops both detectors.
  virtual void Shutdown();

 protected:
  bool HasProperty(QLatin1StringView name) const override;
  // A property of M or S has changed.
  virtual void OnDetectorPropertyChanged(NotifyPropertyChangedBase& /*detector*/, QLatin1StringView /*name*/) {}

 private:
  static constexpr char const* MODULE = "ShaftSoftfootMeasurementModel";

  struct Followed {
    PsdDetectorModel* Detector = nullptr;
    Subscription Changes;
  };

  void AddDetector(IDevice& device);
  void SetDetector(UnitType type, PsdDetectorModel* detector);
  void DropDetectors();
  void KeepFiltersInStep();

  Followed m_M, m_S;
  bool m_WasSilent = false;
  std::vector<Subscription> m_ManagerEvents;
};

}  // namespace Kavrel::Orvo::Shaft
