#pragma once

#include "calculations/geometry/PulvoCalc.h"
#include "platform/Event.h"
#include "programs/belt/PulvoFSM.h"
#include "programs/belt/SteadyReadings.h"
#include "programs/framework/ProgramSlots.h"

namespace Kavrel::Orvo {
class FrameLoop;
class PulvoDetectorModel;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Pulvo {

class PulvoDataModel;

enum class PulvoMeasurementState { Ready, DetectorMissing, Obstructed, BadOrientation };

// Follows the belt device in the program's only slot. On the prepare page its inclination decides the side until there
// is a result; on the measurement page its readings are shown, each with its own side, and the steady ones are the
// result.
class PulvoMeasurementModel {
 public:
  PulvoMeasurementModel(DeviceManager& devices, PulvoDataModel& dataModel, FrameLoop const& frames);

  void Activate() { m_Slot.Start(); }
  void Deactivate() { m_Slot.Stop(); }
  // The state of the page that is shown: Prepare, Measure or Report.
  void SetState(PulvoFSMState state);
  bool IsMeasure() const { return m_State == PulvoFSMState::Measure; }
  bool IsPrepare() const { return m_State == PulvoFSMState::Prepare; }

  // Null while no belt device is selected.
  PulvoDetectorModel* Detector() const { return m_Detector; }
  PulvoMeasurementState MeasurementState() const;
  // There is a reading, but it is not taken before the user has agreed to measure the finished drive again.
  bool MustAsk() const;
  // Readings have come for a while, and none was steady.
  bool IsRestless() const;
  // Of the last steady reading; all NaN without one.
  PulvoCalc const& Result() const { return m_Result; }
  // Of the first one.
  PulvoCalc const& AsFound() const { return m_AsFound; }
  // Of the newest reading on the measurement page, steady or not; without one, the result.
  PulvoCalc const& Live() const { return m_Live; }
  // The device has lost the beam or its connection, or the measurement was finished: what it last showed does not
  // count.
  void DropReading();

  // After each change of the data model and each reading; the three above are up to date.
  Event<> MeasurementModelChanged;
  // The device reported values, or another one was selected.
  Event<> DetectorPropertiesUpdated;

 private:
  void SetDetector(IDevice* device);
  void OnDetectorUpdated();
  void Read();
  void Calculate();
  PulvoCalc Calculate(PulvoDetectorValue const* reading, bool isLeft) const;
  void NameFoot();

  SingleSlotFollower m_Slot;
  PulvoDataModel& m_DataModel;
  FrameLoop const& m_Frames;
  PulvoFSMState m_State = PulvoFSMState::Start;
  PulvoDetectorModel* m_Detector = nullptr;
  std::uint32_t m_LastReading = 0;
  SteadyReadings m_Steady;
  // The side that a reading told last since the measurement page was opened. On a steep drive, later ones tell nothing.
  bool m_IsLeft = false;
  bool m_NamesFoot1 = false;           // else F2
  double m_OtherFootTime = -INFINITY;  // since when the other one is the lower; the first reading names its own
  PulvoCalc m_Result, m_AsFound, m_Live;
  Subscription m_DataChanged, m_PropertiesUpdated;
};

}  // namespace Kavrel::Orvo::Pulvo
