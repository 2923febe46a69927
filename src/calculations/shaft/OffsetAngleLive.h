#pragma once

#include <optional>
#include <span>
#include <vector>

#include "calculations/shaft/OffsetAnglePosition.h"
#include "foundation/types/Enumerations.h"

namespace Kavrel::Orvo {

// The difference between the detectors' readings and the fitted model at the live angle. It is subtracted from every
// live reading, so that an adjustment starts at the measured result and does not jump.
struct PSDOffset {
  struct Detector {
    double X = 0;
    double Y = 0;
  };
  Detector Stationary;
  Detector Movable;

  static PSDOffset Of(OffsetAngleDataPair const& pair, OffsetAnglePosition const& expected);
  // The mean of each component, without NaN values. 0 when all are NaN.
  static PSDOffset Mean(std::span<PSDOffset const> values);
};

struct LiveRecord {
  OffsetAngleDataPair MeasurementPairLive;
  OffsetAngleLiveMethod LiveMethod = OffsetAngleLiveMethod::None;
  Kavrel::Orvo::PSDOffset PSDOffset;
};

// Updates the detector positions of a solver while a machine is moved and the shafts do not turn. Each reading updates
// the components that its live method can measure; the others keep their values. Finished adjustments are stored in a
// history, which is applied again to every new solution.
class OffsetAngleLive {
 public:
  // The solution is read at every rebuild and must outlive this object.
  explicit OffsetAngleLive(OffsetAnglePosition const& solution) : m_Solution(solution) { UpdateAllPositions(); }

  bool LiveCompensationAvailable() const { return m_CurrentRecord || NumberOfRecords() > 0; }
  // Of the history.
  std::size_t NumberOfRecords() const { return m_History.size(); }

  // After the history and the current reading.
  OffsetAnglePosition const& CurrentLivePosition() const { return m_CurrentPosition; }
  // The position that a reading would give. Components that its method cannot measure are NaN.
  OffsetAnglePosition PositionOf(LiveRecord const& record) const;

  void SetCurrentLiveRecord(LiveRecord const& record);
  void CommitLiveCompensationToHistory();
  void ClearAllAdjustmentData();
  void UpdateAllPositions();

 private:
  // Starts from the position after the history, not from the current value of `position`.
  void UpdateLivePosition(LiveRecord const& record, OffsetAnglePosition& position) const;

  OffsetAnglePosition const& m_Solution;
  std::vector<LiveRecord> m_History;
  std::optional<LiveRecord> m_CurrentRecord;
  OffsetAnglePosition m_PreviousPosition;  // after the history
  OffsetAnglePosition m_CurrentPosition;
};

}  // namespace Kavrel::Orvo
