#include "programs/belt/SteadyReadings.h"

namespace Kavrel::Orvo::Pulvo {

double LargestChange(PulvoDetectorValue const& a, PulvoDetectorValue const& b) {
  return std::max({std::abs(a.Psd0Y - b.Psd0Y), std::abs(a.Psd1Y - b.Psd1Y), std::abs(a.Psd2Y - b.Psd2Y)});
}

std::vector<PulvoDetectorValue> SteadyReadings::ConfirmedBy(PulvoDetectorValue const& reading, double time) {
  std::erase_if(m_Waiting,
                [&](Waiting const& waiting) { return LargestChange(waiting.Reading, reading) >= MaxChange; });
  // A slow radio delivers readings in packets, of which as few as two are seen. The last one of a packet and the first
  // one of the next are neighbours, so as many readings must have come as are seen in that time.
  double const interval = (time - m_Times.front()) / std::max(1, static_cast<int>(m_Times.size()) - 1);
  auto const isConfirmed = [&](Waiting const& waiting) {
    return time - waiting.Time >= MinTime && (m_Count - waiting.Number - 0.5) * interval >= MinTime;
  };
  std::vector<PulvoDetectorValue> confirmed;
  for (; !m_Waiting.empty() && isConfirmed(m_Waiting.front()); m_Waiting.pop_front())
    confirmed.push_back(m_Waiting.front().Reading);
  if (std::isnan(m_Since) || !confirmed.empty()) m_Since = time;
  return confirmed;
}

}  // namespace Kavrel::Orvo::Pulvo
