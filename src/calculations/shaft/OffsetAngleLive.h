#pragma once

#include <optional>
#include <span>
#include <vector>

#include "calculations/shaft/OffsetAnglePosition.h"
#include "foundation/types/Enumerations.h"

namespace Kavrel::Orvo {

// What the detectors read beyond the fitted model's prediction at the live angle. Taken off every live reading, so that
// an adjustment starts at the measured result instead of jumping.
struct PSDOffset {
  struct Detector {
    double X = 0;
    double Y = 0;
  };
  Detector Stationary;
  Detector Movable;

  static PSDOffset Of(OffsetAngleDataPair const& pair, OffsetAnglePosition const& expected);
  // Each component over the pairs that have it; 0 where none has.
  static PSDOffset Mean(std::span<PSDOffset const> values);
};

struct LiveRecord {
  OffsetAngleDataPair MeasurementPairLive;
  OffsetAngleLiveMethod LiveMethod = OffsetAngleLiveMethod::None;
  Kavrel::Orvo::PSDOffset PSDOffset;
};

// Keeps the detector positions of a solver current while the machine is moved and the shafts stand still: each reading
// renews the components that its live method can see, all others stay. Finished adjustments are a history that is
// replayed over every new solution.
class OffsetAngleLive {
 public:
  // The solution is read at every rebuild and must outlive this object.
  explicit OffsetAngleLive(OffsetAnglePosition const& solution) : m_Solution(solution) { UpdateAllPositions(); }

  bool LiveCompensationAvailable() const { return m_CurrentRecord || HasHistory(); }
  bool HasHistory() const { return !m_History.empty(); }

  // After the history and the current reading.
  OffsetAnglePosition const& CurrentLivePosition() const { return m_CurrentPosition; }
  // What a reading would give; a component that its method cannot see is NaN.
  OffsetAnglePosition PositionOf(LiveRecord const& record) const;

  void SetCurrentLiveRecord(LiveRecord const& record);
  void CommitLiveCompensationToHistory();
  void ClearAllAdjustmentData();
  void UpdateAllPositions();

 private:
  // Works from the position after the history, never from the one that it changes.
  void UpdateLivePosition(LiveRecord const& record, OffsetAnglePosition& position) const;

  OffsetAnglePosition const& m_Solution;
  std::vector<LiveRecord> m_History;
  std::optional<LiveRecord> m_CurrentRecord;
  OffsetAnglePosition m_PreviousPosition;  // after the history
  OffsetAnglePosition m_CurrentPosition;
};

}  // namespace Kavrel::Orvo
