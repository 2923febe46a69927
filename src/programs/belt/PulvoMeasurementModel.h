#pragma once

#include "calculations/geometry/PulvoCalc.h"
#include "platform/Event.h"
#include "programs/belt/PulvoFSM.h"
#include "programs/framework/ProgramSlots.h"

namespace Kavrel::Orvo {
class FrameLoop;
class PulvoDetectorModel;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Pulvo {

class PulvoDataModel;

enum class PulvoMeasurementState { Ready, DetectorMissing, Obstructed, BadOrientation };

// Follows the belt device in the program's only slot. On the prepare page its inclination decides the side until there
// is a reading; on the measurement page its readings are stored. There, a device that connects later, or that is used
// again, decides the side with its first complete reading.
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
  // Of the last stored reading; all NaN without one.
  PulvoCalc const& Result() const { return m_Result; }
  // Of the first one.
  PulvoCalc const& AsFound() const { return m_AsFound; }

  // After each change of the data model; Result is up to date.
  Event<> MeasurementModelChanged;
  // The device reported values, or another one was selected.
  Event<> DetectorPropertiesUpdated;

 private:
  void SetDetector(IDevice* device);
  void OnDetectorUpdated();
  void Calculate();

  SingleSlotFollower m_Slot;
  PulvoDataModel& m_DataModel;
  FrameLoop const& m_Frames;
  PulvoFSMState m_State = PulvoFSMState::Start;
  PulvoDetectorModel* m_Detector = nullptr;
  bool m_IsSideKnown = false;
  std::uint32_t m_LastReading = 0;
  PulvoCalc m_Result, m_AsFound;
  Subscription m_DataChanged, m_PropertiesUpdated;
};

}  // namespace Kavrel::Orvo::Pulvo
