#pragma once

#include <algorithm>
#include <array>

namespace Kavrel::Orvo {

// How old the newest reading of a device is, and what that means for this device. Times in s.
class ReadingAge {
 public:
  static constexpr double OldAfter = 0.5, LongAfter = 2;

  // The readings that the radio sends together count as one, however slowly the screen takes them.
  void OnReading(double now) {
    if (now >= m_PacketBegin + OldAfter) {
      m_Silences[m_Count++ % m_Silences.size()] = now - m_Last;
      m_PacketBegin = now;
    }
    m_Last = now;
  }
  // It is no longer the present value, but the next one goes on from it: the radio only pauses.
  bool IsOld(double now) const { return now - m_Last > std::max(OldAfter, 3 * UsualSilence()); }
  bool MayHaveMoved(double now) const { return now - m_Last > std::max(LongAfter, 4 * UsualSilence()); }

 private:
  // The median of the last ones, so that a gap does not count as usual. 0 while there are too few; the first one began
  // before the device was read.
  double UsualSilence() const {
    if (m_Count <= m_Silences.size()) return 0;
    auto sorted = m_Silences;
    std::ranges::sort(sorted);
    return sorted[sorted.size() / 2];
  }

  std::array<double, 5> m_Silences{};
  std::size_t m_Count = 0;
  double m_Last = 0, m_PacketBegin = -OldAfter;
};

}  // namespace Kavrel::Orvo
