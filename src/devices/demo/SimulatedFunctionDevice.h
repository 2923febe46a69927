#pragma once

#include <array>

#include "devices/bus/messages/FunctionUpdates.h"
#include "devices/demo/DemoSettings.h"
#include "devices/demo/ISimulatedDevice.h"
#include "devices/demo/Oscillation.h"

namespace Kavrel::Orvo {

// A device that speaks the function protocol and measures how three axes are inclined.
class SimulatedFunctionDevice : public ISimulatedDevice {
 public:
  double BatteryPercentage() const override { return m_Settings.BatteryPercentage; }
  double Temperature() const override { return m_Settings.Temperature; }
  std::optional<PropertyValue> SetValue(QString const&, PropertyValue const& value) override { return value; }

  // What the device measures, how it is set, and what it can do.
  std::vector<FunctionDataUpdate> GetData() const;
  std::vector<FunctionPropertyUpdate> GetControl() const;
  std::vector<FunctionPropertyUpdate> const& GetConfiguration() const { return m_Configuration; }

  // Applies the first update of each function. The answer reports for each parameter whether it was accepted.
  std::vector<FunctionPropertyUpdate> WriteControl(std::vector<FunctionPropertyUpdate> const& updates);

 protected:
  SimulatedFunctionDevice(DeviceIdentity const& identity, SimulationSettings& settings, double tiltAmplitude,
                          std::uint8_t view, std::vector<FunctionPropertyUpdate> configuration);

 private:
  // The angle of one axis. Two functions report such angles, each with its own offsets.
  struct Angle {
    std::uint8_t PropertyId;
    std::atomic<double> const& Raw;
    Oscillation Movement;
    double IndexOffset = 0;  // the axis' calibration
    double ZeroOffset = 0;
  };
  static constexpr int AxisCount = 3;
  using Angles = std::array<Angle, AxisCount>;

  double Value(Angle const& angle) const;
  void Zero(bool isZeroed);
  void Calibrate(int axis, bool isCalibrated);
  void Apply(DeviceFunction function, PropertyUpdate const& property);

  bool IsConfigured(DeviceFunction function, std::uint8_t propertyId) const;
  std::int32_t Warnings() const;
  std::int32_t Direction() const;

  SimulationSettings& m_Settings;
  std::vector<FunctionPropertyUpdate> const m_Configuration;
  Angles m_Tilt, m_Inclinometer;
  std::array<QDateTime, AxisCount> m_CalibrationTimes;
  std::int32_t m_EnabledWarnings;
  bool m_IsZeroed = false;
  bool m_IsLaserActive = true;
  std::uint8_t m_Filter = 0, m_Unit = 0, m_Resolution = 0, m_ViewId;
};

class SimulatedLevel : public SimulatedFunctionDevice {
 public:
  SimulatedLevel(std::int32_t serial, SimulationSettings& settings, bool isTest);
};

class SimulatedLaser : public SimulatedFunctionDevice {
 public:
  SimulatedLaser(std::int32_t serial, SimulationSettings& settings, bool isTest);
};

}  // namespace Kavrel::Orvo
