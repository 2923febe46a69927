#include "devices/demo/GaussianNoise.h"

#include <cmath>
#include <utility>

namespace Kavrel::Orvo {

double GaussianNoise::BoxMuller() {
  if (std::exchange(m_UseLast, !m_UseLast)) return m_Last;
  std::uniform_real_distribution<double> uniform(-1, 1);
  double p, q, s;
  do {
    p = uniform(m_Random);
    q = uniform(m_Random);
    s = p * p + q * q;
  } while (s >= 1 || s == 0);
  double const factor = std::sqrt(-2 * std::log(s) / s);
  m_Last = q * factor;
  return p * factor;
}

}  // namespace Kavrel::Orvo
