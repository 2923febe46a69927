#pragma once

#include "foundation/types/Enumerations.h"
#include "programs/shaft/scene/measuring/MeasurementColorDisc.h"

namespace Kavrel::Orvo::Shaft {

// Decides which way the shafts are to be turned on in a multipoint measurement or a sweep.
class TurnArrowController {
 public:
  struct Arrow {
    bool IsForward;  // towards higher inclinations: anticlockwise as seen from M
    bool IsWrong = false;

    bool operator==(Arrow const&) const = default;
  };

  // `isReversed`: the sweep's figure of merit reports that the shafts were turned back.
  void Follow(MeasurementMethod method, Readings readings, bool isReversed);
  // Empty while the direction is not known.
  std::optional<Arrow> const& Shown() const { return m_Arrow; }

 private:
  std::optional<Arrow> m_Arrow;
};

}  // namespace Kavrel::Orvo::Shaft
