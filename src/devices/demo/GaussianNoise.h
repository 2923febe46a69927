#pragma once

#include <random>

namespace Kavrel::Orvo {

// Normally distributed noise around 0; the same seed gives the same noise. The first sample is 0.
class GaussianNoise {
 public:
  void Restart(std::uint32_t seed) {
    m_Random.seed(seed);
    m_UseLast = true;
    m_Last = 0;
  }
  // Throws std::out_of_range for a negative one.
  void SetStd(double std);

  double CalcGaussianNoise() { return BoxMuller() * m_Std; }

 private:
  // One sample of the standard normal distribution. The polar method makes two at a time.
  double BoxMuller();

  std::mt19937 m_Random;
  double m_Std = 1;
  bool m_UseLast = true;
  double m_Last = 0;
};

}  // namespace Kavrel::Orvo
