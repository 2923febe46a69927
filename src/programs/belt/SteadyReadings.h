#pragma once

#include <deque>

#include "persistence/document/PulvoPart.h"

namespace Kavrel::Orvo::Pulvo {

// Whether the machine was moved between two steady readings: sensors tremble by less than 0.02 mm.
bool IsMoved(PulvoDetectorValue const& a, PulvoDetectorValue const& b);

// Finds the readings for which the device was at rest: for half a second, no sensor differed from them by half a
// millimetre. Sensors tremble by less; a device in a hand moves further. A steady reading has the medians of that time.
class SteadyReadings {
 public:
  static constexpr double MinTime = 0.5;    // s
  static constexpr double MaxChange = 0.5;  // mm

  // Call it for each reading of the device, also for one without a beam.
  void Count(double time) {
    ++m_Count;
    m_Times.push_back(time);
    while (m_Times.size() > MinTimes && m_Times.front() < time - RateTime) m_Times.pop_front();
  }
  // Returns the earlier readings that this one confirms, the oldest first. Without a new reading, none is confirmed.
  std::vector<PulvoDetectorValue> ConfirmedBy(PulvoDetectorValue const& reading, double time);
  // The reading waits for its confirmation.
  void Add(PulvoDetectorValue const& reading, double time) { m_Waiting.push_back({time, m_Count, {reading}}); }
  // The earlier ones are no longer wanted.
  void KeepNewest() {
    while (m_Waiting.size() > 1) m_Waiting.pop_front();
  }
  void Clear() {
    m_Waiting.clear();
    m_Since = NAN;
  }
  // The beam is lost. A hand that holds the device may lose it for moments.
  void Interrupt(double time) {
    m_Waiting.clear();
    if (std::isnan(m_LostTime)) m_LostTime = time;
  }
  bool IsWaiting() const { return !m_Waiting.empty(); }
  PulvoDetectorValue const& Newest() const { return m_Waiting.back().Readings.front(); }
  // Readings have come for a while, and none was steady. While the first one still waits, the device is at rest and
  // only its radio is slow.
  bool IsRestless(double time) const {
    return time - m_Since >= PatienceTime && IsWaiting() && m_Waiting.front().Time > m_Since;
  }

 private:
  // Seconds within which a device at rest gives a steady reading, also over a slow radio.
  static constexpr double PatienceTime = 2;
  static constexpr double MaxLostTime = 1;  // s. After a longer one, the patience begins anew.
  // s. A radio may become slow at any time; its packets are shorter than this.
  static constexpr double RateTime = 2;
  static constexpr std::size_t MinTimes = 10;  // some radios need seconds for one reading

  struct Waiting {
    double Time;
    int Number;
    std::vector<PulvoDetectorValue> Readings;  // this one, and those since
  };

  std::deque<Waiting> m_Waiting;
  double m_Since = NAN;     // the first reading, or the last one that confirmed any
  double m_LostTime = NAN;  // when the beam was lost; NaN while it is there
  int m_Count = 0;
  std::deque<double> m_Times;  // of the readings in the last RateTime, or of the last MinTimes
};

}  // namespace Kavrel::Orvo::Pulvo
