#pragma once

#include <optional>
#include <span>
#include <vector>

namespace Kavrel::Orvo {

// The last values of a stream, side by side in memory.
class SlidingWindow {
 public:
  explicit SlidingWindow(int length) : m_Length(length) {}

  // Returns the value that was dropped, if any.
  std::optional<double> Append(double value) {
    m_Values.push_back(value);
    if (Count() <= m_Length) return {};
    double const oldest = m_Values[m_First++];
    if (m_First > m_Length) {
      m_Values.erase(m_Values.begin(), m_Values.begin() + m_First);
      m_First = 0;
    }
    return oldest;
  }
  void Clear() {
    m_Values.clear();
    m_First = 0;
  }

  // Oldest first.
  std::span<double const> Values() const { return std::span(m_Values).subspan(m_First); }
  int Length() const { return m_Length; }
  int Count() const { return static_cast<int>(m_Values.size()) - m_First; }
  bool IsFull() const { return Count() == m_Length; }
  // Percent.
  double FillStatus() const { return m_Length == 0 ? 100 : 100.0 * Count() / m_Length; }

 private:
  int m_Length;
  int m_First = 0;
  std::vector<double> m_Values;
};

}  // namespace Kavrel::Orvo
