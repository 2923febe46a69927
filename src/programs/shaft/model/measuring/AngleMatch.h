#pragma once

#include <algorithm>
#include <cmath>
#include <deque>
#include <functional>
#include <vector>

namespace Kavrel::Orvo::Shaft {

// Whether two detectors stand at the same angle on shafts that nothing couples. Each degree between them looks like a
// height. The angles tremble to both sides, so the median difference of the last second counts, or of the last ten
// readings when a slow radio brings fewer. It passes 0 while one detector swings past the other, but then the
// differences are large.
class AngleMatch {
 public:
  // Degrees between the detectors when a single value was read. The median notices a turn half a second late.
  static constexpr double MaxOfValue = 1.5;

  // The time in seconds, the angles in degrees and without filters.
  void Add(double time, double s, double m) {
    auto const isOld = [&] {
      double const age = time - m_Recent.front().Time;
      return age > MaxAge || (age > 1 && m_Recent.size() >= MinReadings);
    };
    while (!m_Recent.empty() && isOld()) m_Recent.pop_front();
    if (!std::isnan(s + m)) m_Recent.push_back({time, std::remainder(m - s, 360)});
    double const limit = m_AreApart ? MaxToEnd : MaxToBegin;
    auto const size = [](double difference) { return std::abs(difference); };
    m_AreApart = !m_Recent.empty() && (size(Median(std::identity())) > limit || Median(size) > MaxOfValue);
  }
  // Never without angles.
  bool AreApart() const { return m_AreApart; }

 private:
  static constexpr double MaxToBegin = 1, MaxToEnd = 0.6;
  // When a slow radio brings fewer readings in a second, older ones count too, up to that age in seconds.
  static constexpr std::size_t MinReadings = 10;
  static constexpr double MaxAge = 8;

  struct Reading {
    double Time, Difference;
  };
  double Median(auto const& of) const {
    std::vector<double> differences;
    for (Reading const& reading : m_Recent) differences.push_back(of(reading.Difference));
    auto const middle = differences.begin() + std::ssize(differences) / 2;
    std::ranges::nth_element(differences, middle);
    return *middle;
  }

  std::deque<Reading> m_Recent;
  bool m_AreApart = false;
};

}  // namespace Kavrel::Orvo::Shaft
