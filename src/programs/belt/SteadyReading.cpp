#include "programs/belt/SteadyReading.h"

namespace Kavrel::Orvo::Pulvo {

bool AreAlike(PulvoDetectorValue const& a, PulvoDetectorValue const& b) {
  return std::max({std::abs(a.Psd0Y - b.Psd0Y), std::abs(a.Psd1Y - b.Psd1Y), std::abs(a.Psd2Y - b.Psd2Y)}) < 0.1;
}

void SteadyReading::Add(PulvoDetectorValue const& reading, double time) {
  auto const lastUnlike = std::find_if(m_Alike.rbegin(), m_Alike.rend(),
                                       [&](auto const& earlier) { return !AreAlike(earlier.second, reading); });
  m_Alike.erase(m_Alike.begin(), lastUnlike.base());
  m_Alike.emplace_back(time, reading);
  while (m_Alike.size() > 1 && m_Alike[1].first <= time - MinTime) m_Alike.pop_front();
  if (m_Alike.front().first <= time - MinTime) Last = m_Alike.front().second;
}

}  // namespace Kavrel::Orvo::Pulvo
