#pragma once

#include "persistence/document/MachinePart.h"

namespace Kavrel::Orvo {

// What the machine does while its trend is recorded.
enum class MachineCondition { OfflineToRunning, RunningToOffline, NotSpecified };

// Distances at the coupling; NaN while not entered.
struct TremoraCoupling {
  double SM = NAN;  // between the devices
  double SC = NAN;  // from the stationary device to the coupling's centre
};
void DescribeXml(XmlTable<TremoraCoupling>& xml);

// A trend recorded over hours or days.
struct TremoraPart : MachinePart, DataStoragePart {
  static std::shared_ptr<TremoraPart> CreateNew() { return std::make_shared<TremoraPart>(); }
  void RemoveMeasuredData(AttachmentMap& attachments) override;
  void BecomeCopy() override {
    MachinePart::BecomeCopy();
    IsStartTemperatureNew = false;
  }

  TremoraCoupling Coupling;
  double StartTemperature = NAN;
  double StopTemperature = NAN;
  bool IsStartTemperatureNew = false;  // entered in a copy, for the recording that it will get
  Orvo::MachineCondition MachineCondition = Orvo::MachineCondition::OfflineToRunning;
  std::optional<QDateTime> MeasurementStartDate, MeasurementStopDate;
  int GraphIntervalStartIndex = -1;  // the samples between which the graph shows the trend; -1 for all
  int GraphIntervalEndIndex = -1;
  float WantedSampleInterval = 1;  // s, as the user asked for it, and as it was used
  float UsedSampleInterval = 1;
};
void DescribeXml(XmlTable<TremoraPart>& xml);

// No program makes it; files of earlier versions may hold it.
struct CalibrationPart : MachinePart, DataStoragePart {};
void DescribeXml(XmlTable<CalibrationPart>& xml);

}  // namespace Kavrel::Orvo
