#pragma once

#include <cmath>
#include <deque>
#include <functional>
#include <numbers>
#include <random>
#include <utility>

namespace Kavrel::Orvo {

// What the readings of one simulated device are like in a machine hall: its sensors tremble, and its radio is slow.
// All of it is off at first. Times are in seconds.
class HallSignals {
 public:
  explicit HallSignals(unsigned seed = 1) : m_Random(seed) {}

  double SpotNoise = 0;                            // mm, standard deviation
  double AngleNoise = 0;                           // degrees, standard deviation
  double Vibration = 0, VibrationFrequency = 0.1;  // mm; Hz, as the readings show it
  double Drift = 0;                                // mm in 10 s, to and fro
  double Outliers = 0;                             // the share of readings that are off by 1 mm

  double Interval = 0;                       // the shortest time between two readings
  double Delay = 0;                          // of each reading
  double PacketTime = 0;                     // all readings of that time arrive together
  double PauseTime = 0, PauseInterval = 10;  // nothing is read for that time, once in each interval

  // What a spot reading differs by.
  double Spot(double time) {
    double const wave = std::sin(2 * std::numbers::pi * VibrationFrequency * time);
    double const drift = std::abs(std::remainder(time, 80)) / 10;
    double const outlier = std::bernoulli_distribution(Outliers)(m_Random) ? 1 : 0;
    return SpotNoise * m_Normal(m_Random) + Vibration * wave + Drift * drift + outlier;
  }
  double Angle() { return AngleNoise * m_Normal(m_Random); }

  // Call it for each reading: `deliver` is called when the reading arrives, in this call or a later one, or never.
  void Send(double time, std::function<void()> deliver) {
    bool const isPaused = std::fmod(time, PauseInterval) < PauseTime;
    if (!isPaused && time - m_LastTime >= Interval - 1e-6) {
      m_LastTime = time;
      double const arrival = time + Delay;
      m_OnTheWay.emplace_back(PacketTime > 0 ? std::ceil(arrival / PacketTime) * PacketTime : arrival,
                              std::move(deliver));
    }
    while (!m_OnTheWay.empty() && m_OnTheWay.front().first <= time + 1e-6) {
      auto const next = std::move(m_OnTheWay.front().second);
      m_OnTheWay.pop_front();
      next();
    }
  }

 private:
  std::mt19937 m_Random;
  std::normal_distribution<> m_Normal;
  double m_LastTime = -1e9;
  std::deque<std::pair<double, std::function<void()>>> m_OnTheWay;
};

}  // namespace Kavrel::Orvo
