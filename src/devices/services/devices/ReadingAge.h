#pragma once

#include <algorithm>
#include <array>
#include <utility>

namespace Kavrel::Orvo {

// How old the newest reading of a device is, and what that means for this device. Times in s.
class ReadingAge {
 public:
  static constexpr double OldAfter = 0.5, LongAfter = 2;

  void OnReading(double now) {
    bool const isSamePacket = now - m_Last < 0.04 && now - m_PacketBegin < 0.25;
    m_Last = now;
    if (!isSamePacket) m_Intervals[m_Count++ % m_Intervals.size()] = now - std::exchange(m_PacketBegin, now);
  }
  // It is no longer the present value, but the next one goes on from it: the radio only pauses.
  bool IsOld(double now) const { return now - m_Last > std::max(OldAfter, 3 * UsualInterval()); }
  bool MayHaveMoved(double now) const { return now - m_Last > std::max(LongAfter, 4 * UsualInterval()); }

 private:
  // The median of the last ones, so that a gap does not count as usual. 0 while there are too few; the first one began
  // before the device was read. The readings that the radio sends together count as one.
  double UsualInterval() const {
    if (m_Count <= m_Intervals.size()) return 0;
    auto sorted = m_Intervals;
    std::ranges::sort(sorted);
    return sorted[sorted.size() / 2];
  }

  std::array<double, 5> m_Intervals{};
  std::size_t m_Count = 0;
  double m_Last = 0, m_PacketBegin = 0;
};

}  // namespace Kavrel::Orvo
