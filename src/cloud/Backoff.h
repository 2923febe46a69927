#pragma once

#include <algorithm>

namespace Kavrel::Orvo::Cirrane {

// Growing pauses between attempts: each is twice the one before, up to a limit. In seconds of the frame loop.
class Backoff {
 public:
  Backoff(double first, double longest) : m_First(first), m_Longest(longest) {}

  bool IsDue(double now) const { return now >= m_Due; }
  void Pause(double now) {
    // After a long quiet time the pauses start short again.
    bool const isFirst = m_Pause == 0 || now > m_Due + 2 * m_Longest;
    m_Pause = isFirst ? m_First : std::min(2 * m_Pause, m_Longest);
    m_Due = now + m_Pause;
  }
  void Reset() { m_Pause = m_Due = 0; }

 private:
  double m_First;
  double m_Longest;
  double m_Pause = 0;
  double m_Due = 0;
};

}  // namespace Kavrel::Orvo::Cirrane
