#pragma once

namespace Kavrel::Orvo {

// Keeps a fault that repeats many times a second from filling the log: only the 1st, 10th, 100th … get a line.
class FaultCounter {
 public:
  // Counts one more, and returns whether to log it.
  bool Add() {
    if (++m_Count < m_Next) return false;
    m_Next *= 10;
    return true;
  }
  long Count() const { return m_Count; }

 private:
  long m_Count = 0, m_Next = 1;
};

}  // namespace Kavrel::Orvo
