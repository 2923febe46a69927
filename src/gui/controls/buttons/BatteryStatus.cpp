#include "gui/controls/buttons/BatteryStatus.h"

#include "foundation/Log.h"

namespace Kavrel::Orvo {

BatteryLevel::BatteryStatus BatteryLevel::StateOf(double percent) {
  if (percent > 100) Log::Error("BatteryIndicator", u"Battery percentage out of range: {0}", percent);
  if (!(percent > 0 && percent <= 100)) return BatteryUnknown;
  int state = BatteryEmpty;
  for (double const limit : {17, 34, 50, 67, 84}) state += percent >= limit;
  return static_cast<BatteryStatus>(state);
}

}  // namespace Kavrel::Orvo
