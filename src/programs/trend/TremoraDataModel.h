#pragma once

#include "calculations/tolerances/SimpleShaftToleranceManager.h"
#include "gui/controls/targets/ITargetOffsetProvider.h"
#include "persistence/ShaftToleranceStore.h"
#include "persistence/datapoints/DataStorage.h"
#include "persistence/document/TremoraPart.h"
#include "platform/SleepTime.h"
#include "programs/framework/BaseDataModel.h"

namespace Kavrel::Orvo {
class FrameLoop;
}

namespace Kavrel::Orvo::Tremora {

// The trend part of the open measurement and its file of records. No record is kept in memory. File errors are thrown
// as FileError.
class TremoraDataModel : public BaseDataModel, public ITargetOffsetProvider {
  Q_OBJECT
  Q_PROPERTY(double SM READ SM WRITE SetSM NOTIFY SMChanged)
  Q_PROPERTY(double SC READ SC WRITE SetSC NOTIFY SCChanged)
  Q_PROPERTY(bool AutoRecord READ AutoRecord NOTIFY AutoRecordChanged)

 public:
  static constexpr char const* STORAGEPATH = "/tremora/data.csv";

  // Adds an empty part to the open measurement when it has none.
  TremoraDataModel(SessionManager& sessions, ConfigManager& config, FrameLoop const& frames);

  // In mm; NaN until entered.
  double SM() const { return m_Part->Coupling.SM; }
  void SetSM(double value);
  double SC() const { return m_Part->Coupling.SC; }
  void SetSC(double value);
  // An empty S-C becomes half of S-M, and follows it until another value is entered: the coupling is usually halfway
  // between the detectors.
  void ProposeSC();

  // Notes for the report; temperatures in °C.
  double StartTemperature() const { return m_Part->StartTemperature; }
  void SetStartTemperature(double value);
  double StopTemperature() const { return m_Part->StopTemperature; }
  void SetStopTemperature(double value) { Change(m_Part->StopTemperature, value); }
  Orvo::MachineCondition MachineCondition() const { return m_Part->MachineCondition; }
  void SetMachineCondition(Orvo::MachineCondition value) { Change(m_Part->MachineCondition, value); }

  // Seconds between records: for the next recording, and of the stored records.
  float WantedInterval() const { return m_Part->WantedSampleInterval; }
  void SetWantedInterval(float value) { Change(m_Part->WantedSampleInterval, value); }
  float UsedInterval() const { return m_Part->UsedSampleInterval; }
  void SetUsedInterval(float value) { Change(m_Part->UsedSampleInterval, value); }

  // The current time before the first recording.
  QDateTime MeasurementStartDate() const;
  // Empty while recording, and after a recording that was interrupted.
  std::optional<QDateTime> const& MeasurementStopDate() const { return m_Part->MeasurementStopDate; }
  void SetMeasurementStopDate(QDateTime const& value) { Change(m_Part->MeasurementStopDate, value); }

  // Timed recording is on. It is not stored: a measurement that is opened again does not record.
  bool AutoRecord() const { return m_AutoRecord; }
  // Erases the last recording with its markers and temperatures. In a copy, a start temperature that was entered for
  // its own recording stays. The first record is due in the next frame.
  void StartRecording();
  void StopRecording();
  // The recording begins now, also while it waits for its first record.
  void BeginNow();
  // In the frame loop's seconds.
  double NextAutoRecMeasurementTime = 0;

  int XAxisMax() const { return static_cast<int>(m_Storage.Count()); }
  // A single record shows no change.
  bool HasRecording() const { return XAxisMax() > 1; }
  DataStorage const& PointsCollection() const { return m_Storage; }
  std::vector<DetectorInfo> const& Detectors() const { return m_Part->Detectors; }
  std::set<int> ListOfDetectorSerials() const override;
  void AddPoint(DataPoint const& point);
  // A record was appended.
  Event<> UpdateNeeded;

  // The two markers, as fractions of the time from the first record to the last. A marker is stored as the number of
  // records up to and including its own; 0 means not set.
  double GraphIntervalStartPositionRatio() const { return RatioOf(m_Part->GraphIntervalStartIndex, 0); }
  void SetGraphIntervalStartPositionRatio(double ratio) { Change(m_Part->GraphIntervalStartIndex, IndexOf(ratio)); }
  double GraphIntervalEndPositionRatio() const { return RatioOf(m_Part->GraphIntervalEndIndex, 1); }
  void SetGraphIntervalEndPositionRatio(double ratio) { Change(m_Part->GraphIntervalEndIndex, IndexOf(ratio)); }
  // The number of records up to and including the one at that fraction.
  int IndexOf(double ratio) const {
    return XAxisMax() > 0 ? 1 + static_cast<int>(std::nearbyint((XAxisMax() - 1) * ratio)) : 0;
  }

  SimpleShaftToleranceManager const& Tolerances() const { return m_Tolerances; }
  double GetOffset(std::int32_t serialNumber, QString const& property) const override;

  Q_SIGNAL void SMChanged();
  Q_SIGNAL void SCChanged();
  Q_SIGNAL void AutoRecordChanged();

 private:
  double RatioOf(int index, double unset) const;
  void StoreSC(double value);

  FrameLoop const& m_Frames;
  std::shared_ptr<TremoraPart> const m_Part;
  DataStorage m_Storage;
  ShaftToleranceStore m_ToleranceStore;
  SimpleShaftToleranceManager m_Tolerances{m_ToleranceStore};
  bool m_AutoRecord = false;
  TimeBetween m_Recorded;
  bool m_IsSCProposed = false;
};

}  // namespace Kavrel::Orvo::Tremora
