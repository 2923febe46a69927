#pragma once

#include <deque>
#include <memory>
#include <optional>
#include <vector>

#include "calculations/train/TrainCoupling.h"
#include "foundation/NotifyPropertyChangedBase.h"
#include "programs/shaft/model/measuring/ISMDetectorProvider.h"
#include "programs/shaft/model/measuring/MeasuringTypes.h"

namespace Kavrel::Orvo {
class FrameLoop;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Shaft {

class ShaftCalcContext;
class ShaftDataModel;
class ShaftMeasurementInstance;

// Turns the detectors' readings into live values while a machine is moved. The angle of the S detector selects the live
// method; when the method ends, one pair is stored as an adjustment of the measurement.
class ShaftLiveHandler : public NotifyPropertyChangedBase {
  Q_OBJECT
  Q_PROPERTY(Kavrel::Orvo::Shaft::AdjustmentMode AdjustmentMode READ AdjustmentMode)
  Q_PROPERTY(Kavrel::Orvo::OffsetAngleLiveMethod CurrentLiveMethod READ CurrentLiveMethod)
  Q_PROPERTY(bool CanChangeAdjustmentMode READ CanChangeAdjustmentMode)
  Q_PROPERTY(bool VLive READ VLive)
  Q_PROPERTY(bool HLive READ HLive)
  Q_PROPERTY(bool AdjustToTheLeft READ AdjustToTheLeft)
  Q_PROPERTY(bool AdjustToTheRight READ AdjustToTheRight)
  Q_PROPERTY(bool PSDOffsetWarning READ PSDOffsetWarning)
  Q_PROPERTY(bool LiveAvailable READ LiveAvailable)
  NOTIFIED(Kavrel::Orvo::Shaft::InclinometerLiveMethods, LiveMethod, InclinometerLiveMethods::Narrow)

 public:
  // Seconds of live pairs that are kept.
  static constexpr float LiveQueueTTL = 5;

  ShaftLiveHandler(ISMDetectorProvider& owner, ShaftDataModel& dataModel, FrameLoop const& frames, bool autoStart,
                   float offsetSamplingtime = 1);

  ShaftDataModel& DataModel;
  // Activate selects the adjustment to the right; otherwise nothing is live until a side is chosen.
  bool AutoStart;
  // Seconds of readings that are collected before Live360 starts.
  float const OffsetSamplingtime;

  void Activate();
  void Deactivate();
  bool IsActive() const { return static_cast<bool>(m_Updates); }
  // The as-left calculation that the last Activate built, with the live values; null before.
  std::shared_ptr<ShaftCalcContext> const& Context() const { return m_Context; }
  // The last measurement of the active coupling, or null.
  ShaftMeasurementInstance* CurrentMeasurement() const;

  Shaft::DeviceState DeviceState() const;
  bool DeviceConnected() const { return DeviceState() == Shaft::DeviceState::Connected; }
  bool LiveAvailable() const;
  bool LaserHasObstacles() const { return !m_Detectors.BothHaveGoodValues(); }

  bool WasMeasuredWithNineTwelveThreeMethod() const;
  bool AdjustmentModeSelectionAvailable() const { return WasMeasuredWithNineTwelveThreeMethod() && LiveAvailable(); }
  bool CanChangeAdjustmentMode() const;
  Shaft::AdjustmentMode AdjustmentMode() const { return m_AdjustmentMode; }
  void SetAdjustmentMode(Shaft::AdjustmentMode value);

  bool SupportsInclinometerBasedLive() const;
  bool InclinometerLiveModeSelectionAvailable() const;
  bool SupportsLive360() const;

  OffsetAngleLiveMethod CurrentLiveMethod() const;
  void SetCurrentLiveMethod(OffsetAngleLiveMethod value);
  bool VLive() const;
  bool HLive() const;

  bool AdjustmentToRightAvailable() const { return CanMoveMachine(1); }
  bool AdjustmentToLefttAvailable() const { return CanMoveMachine(0); }
  bool AdjustToTheLeft() const { return Adjustment() == MeasurementAdjustment::AdjustmentToTheLeft; }
  bool AdjustToTheRight() const { return Adjustment() == MeasurementAdjustment::AdjustmentToTheRight; }
  // Selects the side, or no side when it is selected already. A running live method ends.
  void ToggleAdjustToTheLeft() { Toggle(MeasurementAdjustment::AdjustmentToTheLeft); }
  void ToggleAdjustToTheRight() { Toggle(MeasurementAdjustment::AdjustmentToTheRight); }

  // The angle windows in degrees. A method starts in the "Narrow" window and runs on in the "Wide" one.
  double NarrowAngle() const { return IsNarrow() ? 4 : 88; }
  double WideAngle() const { return IsNarrow() ? 6 : 90; }
  double HNarrowLow() const { return 90 - NarrowAngle() / 2; }
  double HNarrowHigh() const { return 90 + NarrowAngle() / 2; }
  double VNarrowLow() const { return NarrowAngle() / 2; }
  double VNarrowHigh() const { return 180 - NarrowAngle() / 2; }
  double HWideLow() const { return 90 - WideAngle() / 2; }
  double HWideHigh() const { return 90 + WideAngle() / 2; }
  double VWideLow() const { return WideAngle() / 2; }
  double VWideHigh() const { return 180 - WideAngle() / 2; }

  // Whether a live method may start at that angle.
  bool StartLive(double inclinometerValue) const { return MethodAt(inclinometerValue) != OffsetAngleLiveMethod::None; }
  // Stores the newest live pair, or with rewind the oldest one: from before the shafts began to turn.
  bool FinishLive(bool rewind);
  // Returns whether the live result has changed.
  bool UpdateLiveResult(PsdDetectorModel const& detector);

  // At the start of Live360 the readings were far from the measured result. Raised each time it is set to true.
  bool PSDOffsetWarning() const { return m_PSDOffsetWarning; }
  void SetPSDOffsetWarning(bool value);
  double OffsetDeviationLimit() const;
  double AngleDeviationLimit() const;

  Event<> ResultUpdated;
  Event<IDevice&> DetectorUpdated;

 private:
  static constexpr char const* MODULE = "ShaftLiveHandler";

  struct Reading {
    OffsetAngleDataPoint Point;
    int SerialNumber;
    int EMTY;
  };

  // Null while inactive.
  TrainCoupling* CalcObject() const;
  MeasurementAdjustment Adjustment() const;
  void Toggle(MeasurementAdjustment side);
  bool CanMoveMachine(int side) const;
  bool IsNarrow() const { return m_LiveMethod == InclinometerLiveMethods::Narrow; }
  OffsetAngleLiveMethod MethodAt(double angle) const;
  bool MustFinishAt(double angle) const;
  // The shafts were turned away from the chosen clock position. They need not be there yet when it is chosen.
  bool HasLeftPosition(PsdDetectorModel const& stationary);
  void TakeReading(PsdDetectorModel const& detector);
  OffsetAngleDataPair CurrentPair() const;
  bool StartLive360(bool isDemo);
  static bool IsComplete(OffsetAngleDataPair const& pair, bool needsX);
  void Push();
  void SaveLiveValue(LiveRecord const& record);
  float Now() const;
  void SetPSDOffsetWarningStatus(OffsetAngle::LiveResult const& before);

  ISMDetectorProvider& m_Detectors;
  FrameLoop const& m_Frames;
  double m_StartTime = 0;  // time stamps count from here: they have single precision only
  std::shared_ptr<ShaftCalcContext> m_Context;
  std::optional<int> m_CouplingIndex;
  std::optional<Reading> m_Stationary, m_Movable;
  std::deque<OffsetAngleDataPair> m_LiveDataQueue;
  std::vector<OffsetAngleDataPair> m_OffsetData;
  Shaft::AdjustmentMode m_AdjustmentMode = Shaft::AdjustmentMode::None;
  bool m_IsInPosition = false;
  bool m_PSDOffsetWarning = false;
  Subscription m_Updates;
};

}  // namespace Kavrel::Orvo::Shaft
