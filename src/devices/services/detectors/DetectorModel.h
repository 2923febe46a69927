#pragma once

#include "devices/services/detectors/Detector.h"
#include "devices/services/filters/DeviceData.h"

namespace Kavrel::Orvo {

// A device that reports named values. They are stored in four records, one for each purpose, and from there in
// functions, so that programs can use it like a device that speaks the function protocol.
class DetectorModelBase : public Detector {
 public:
  void ConfigureFunctions() override;

  double BatteryPercentage() const override;
  bool IsCharging() const override;
  double Temperature() const;
  // The text that the device keeps for the maker's service; empty when it has none.
  QString DiagnosticData() const;

  void SetProperty(QString const& name, PropertyValue const& value) override;
  void ResetFilters() override;
  void ClearProperties() override;

 protected:
  using Detector::Detector;

  virtual std::array<FilterGroup*, 4> Records() = 0;
  bool IsReading(PropertyCollection const& properties) override;
  virtual void ConfigureModelFunctions() {}
  // The values of the records, for the functions.
  virtual std::vector<FunctionDataUpdate> GetModelDataUpdates() const { return {}; }

  void AddNode(std::initializer_list<DeviceFunction> functions);
  void AddBattery();

 private:
  void UpdateFunctions() override;
};

// The same with records of one type.
template <class Data>
class DetectorModel : public DetectorModelBase {
 public:
  Data DataView;        // filtered for display
  Data DataMeasure;     // filtered for measuring
  Data DataUnfiltered;  // with the signs that programs use
  Data DataRaw;         // as the device reports them

  // Sets the level of the filters for display and for measuring.
  void SetFilterLevel(int level) override {
    Detector::SetFilterLevel(level);
    DataView.SetFilterLevel(level);
    DataMeasure.SetFilterLevel(level);
  }

 protected:
  // makeData returns the record for a purpose.
  template <std::invocable<FilterPurpose> MakeData>
  DetectorModel(std::int32_t serialNumber, UnitType type, Orvo::LaserType laserType, MakeData makeData)
      : DetectorModelBase(serialNumber, type, laserType),
        DataView(makeData(FilterPurpose::View)),
        DataMeasure(makeData(FilterPurpose::Measurement)),
        DataUnfiltered(makeData(FilterPurpose::Unfiltered)),
        DataRaw(makeData(FilterPurpose::Raw)) {}

 private:
  std::array<FilterGroup*, 4> Records() override { return {&DataView, &DataMeasure, &DataUnfiltered, &DataRaw}; }
};

// A belt device.
class PulvoDetectorModel : public DetectorModel<PulvoDeviceData> {
 public:
  explicit PulvoDetectorModel(std::int32_t serialNumber)
      : DetectorModel(serialNumber, UnitType::Pulvo, LaserType::Line, [](auto) { return PulvoDeviceData(); }) {}

 private:
  void ConfigureModelFunctions() override;
};

// A vibrometer. It has no functions.
class VibDetectorModel : public DetectorModel<VibDeviceData> {
 public:
  explicit VibDetectorModel(std::int32_t serialNumber)
      : DetectorModel(serialNumber, UnitType::Vib, LaserType::Unknown, [](auto) { return VibDeviceData(); }) {
    ConfigureFunctions();
  }

  // Whether the last update contained a new reading: one with another time than the device reported before, since the
  // clock may be set back. What it reports first is from before the device was chosen.
  bool IsNewValue() const { return m_IsNewValue; }
  // The device was chosen.
  void ExpectOldReading() { m_LastTimeStamp.reset(); }
  // Whether the device has reported its last reading from before it was chosen. From then on, a new one is recognised.
  bool HasReported() const { return m_LastTimeStamp.has_value(); }

  using Detector::UpdateProperties;
  void UpdateProperties(PropertyCollection const& properties) override;
  void ClearProperties() override;

 private:
  // It measures when it is asked to, so its last reading does not become too old.
  bool IsReading(PropertyCollection const&) override { return false; }

  bool m_IsNewValue = false;
  // Invalid while the device has no reading; empty until it has reported that.
  std::optional<QDateTime> m_LastTimeStamp;
};

}  // namespace Kavrel::Orvo
