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
    if (!std::isnan(s + m)) m_Recent.push_back({time, s, std::remainder(m - s, 360)});
    double const limit = m_AreApart ? MaxToEnd : MaxToBegin;
    auto const size = [](Reading const& reading) { return std::abs(reading.Difference); };
    m_AreApart = !m_Recent.empty() && (std::abs(Difference()) > limit || Median(size) > MaxOfValue);
  }
  // Never without angles.
  bool AreApart() const { return m_AreApart; }
  // The angle of S, and how far M is ahead of it, both without the tremble. Only after a reading.
  double S() const {
    double const newest = m_Recent.back().S;
    return newest + Median([newest](Reading const& reading) { return std::remainder(reading.S - newest, 360); });
  }
  double Difference() const { return Median(&Reading::Difference); }

 private:
  static constexpr double MaxToBegin = 1, MaxToEnd = 0.6;
  // When a slow radio brings fewer readings in a second, older ones count too, up to that age in seconds.
  static constexpr std::size_t MinReadings = 10;
  static constexpr double MaxAge = 8;

  struct Reading {
    double Time, S, Difference;
  };
  double Median(auto const& of) const {
    std::vector<double> values;
    for (Reading const& reading : m_Recent) values.push_back(std::invoke(of, reading));
    auto const middle = values.begin() + std::ssize(values) / 2;
    std::ranges::nth_element(values, middle);
    return *middle;
  }

  std::deque<Reading> m_Recent;
  bool m_AreApart = false;
};

}  // namespace Kavrel::Orvo::Shaft
