#pragma once

#include <deque>

#include "devices/services/filters/FilterStairCase.h"
#include "platform/FrameLoop.h"
#include "programs/shaft/model/measuring/ShaftSoftfootMeasurementModel.h"

namespace Kavrel::Orvo::Shaft {

// The S and M detectors of the soft foot check, and what is recorded of them.
class SoftfootMeasurementModel : public ShaftSoftfootMeasurementModel {
 public:
  SoftfootMeasurementModel(Orvo::DeviceManager& deviceManager, FrameLoop const& frames);

  // Readings from before are hardly filtered. Their noise would count as a movement of the foot, or would raise the
  // noise level so much that a real movement does not count.
  bool AreFiltersFilled() const { return m_FilterS.IsFilterFilled() && m_FilterM.IsFilterFilled(); }
  // Until the filters show nearly all of a movement.
  int SettlingReadings() const;
  // For another foot, another detector or another filter level.
  void RestartFilters();

  // False when a detector is turned to the side: it would also see the foot's sideways movement. Above or below the
  // shaft, it sees the height alone. `zero` is the angle in degrees that the user has zeroed, which counts as 12
  // o'clock.
  bool AreUpright(double zero);

  // Both detectors have a new reading, and the two are as close in time as they get.
  Event<> PairUpdated;
  // The last pair, with filtered heights; empty without detectors.
  std::optional<DataPoint> GetPair(std::vector<DetectorInfo> const& detectors) const;

 private:
  struct Heights {
    double Time = 0, S = NoValue, M = NoValue;
  };
  struct Report {
    double Time = 0;
    bool IsNew = false;
    std::uint32_t Number = 0;  // of the reading
  };

  void OnReport(IDevice const& device, double time);
  void Filter(Heights const& reading);

  Report m_ReportS, m_ReportM;
  std::deque<Heights> m_Readings;  // the newest pairs
  FilterStairCase m_FilterS{FilteredChannel::PSD, false}, m_FilterM{FilteredChannel::PSD, false};
  Heights m_Filtered;
  bool m_AreTurned = false;
  Subscription m_DetectorUpdated;
};

}  // namespace Kavrel::Orvo::Shaft
