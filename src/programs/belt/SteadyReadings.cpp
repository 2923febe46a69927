#include "programs/belt/SteadyReadings.h"

namespace Kavrel::Orvo::Pulvo {

std::vector<PulvoDetectorValue> SteadyReadings::Add(PulvoDetectorValue const& reading, double time) {
  std::erase_if(m_Waiting, [&reading](auto const& waiting) {
    PulvoDetectorValue const& earlier = waiting.second;
    double const change = std::max({std::abs(earlier.Psd0Y - reading.Psd0Y), std::abs(earlier.Psd1Y - reading.Psd1Y),
                                    std::abs(earlier.Psd2Y - reading.Psd2Y)});
    return !(change < MaxChange);
  });
  std::vector<PulvoDetectorValue> confirmed;
  for (; !m_Waiting.empty() && m_Waiting.front().first <= time - MinTime; m_Waiting.pop_front())
    confirmed.push_back(m_Waiting.front().second);
  m_Waiting.emplace_back(time, reading);
  return confirmed;
}

}  // namespace Kavrel::Orvo::Pulvo
