#pragma once

#include <algorithm>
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

  void Reseed(unsigned seed) { m_Random.seed(seed); }

  double SpotNoise = 0;                            // mm, standard deviation
  double AngleNoise = 0;                           // degrees, standard deviation
  double Vibration = 0, VibrationFrequency = 0.1;  // mm; Hz, as the readings show it
  double Drift = 0;                                // mm in 10 s, to and fro
  double Outliers = 0;                             // the share of readings that are off by 1 mm

  double Interval = 0;                       // the shortest time between two readings
  double Delay = 0;                          // of each reading
  double PacketTime = 0;                     // all readings of that time arrive together
  double PacketPhase = 0;                    // when packets arrive; each device has its own
  double PauseTime = 0, PauseInterval = 10;  // nothing is read for that time, once in each interval

  // What a spot reading differs by.
  double Spot(double time) {
    double const wave = std::sin(2 * std::numbers::pi * VibrationFrequency * time);
    double const drift = std::abs(std::remainder(time, 80)) / 10;
    bool const isOutlier = std::bernoulli_distribution(Outliers)(m_Random) && time - m_LastOutlier > OutlierInterval();
    if (isOutlier) m_LastOutlier = time;
    return SpotNoise * m_Normal(m_Random) + Vibration * wave + Drift * drift + (isOutlier ? 1 : 0);
  }
  double Angle() { return AngleNoise * m_Normal(m_Random); }

  // Call it for each reading: `deliver` is called when the reading arrives, in this call or a later one, or never.
  void Send(double time, std::function<void()> deliver) {
    if (time - std::exchange(m_Now, time) > 1) m_OnTheWay.clear();  // a break, in which nothing was sent
    bool const isPaused = std::fmod(time, PauseInterval) < PauseTime;
    if (!isPaused && time - m_LastTime >= Interval - 1e-6) {
      m_LastTime = time;
      double const arrival = time + Delay;
      m_OnTheWay.emplace_back(
          PacketTime > 0 ? std::ceil((arrival - PacketPhase) / PacketTime) * PacketTime + PacketPhase : arrival,
          std::move(deliver));
    }
    while (!m_OnTheWay.empty() && m_OnTheWay.front().first <= time + 1e-6) {
      auto const next = std::move(m_OnTheWay.front().second);
      m_OnTheWay.pop_front();
      next();
    }
  }

 private:
  // At most two of five readings, or no median could help: by chance that happens to one value in 100,000.
  double OutlierInterval() const { return 2 * std::max({0.05, Interval, PacketTime}); }

  std::mt19937 m_Random;
  std::normal_distribution<> m_Normal;
  double m_Now = 0, m_LastTime = -1e9, m_LastOutlier = -1e9;
  std::deque<std::pair<double, std::function<void()>>> m_OnTheWay;
};

// Two detectors on coupled shafts.
struct Hall {
  HallSignals S, M;
  double Play = 0;  // degrees by which M turns alone

  // Each hall has some of the disturbances.
  static Hall Random(unsigned seed) {
    std::mt19937 random(seed);
    auto const between = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
    auto const sometimes = [&](double low, double high) {
      double const value = low * std::pow(high / low, between(0, 1));
      return between(0, 1) < 0.3 ? value : 0;
    };
    HallSignals s(seed);
    s.SpotNoise = 0.002 + sometimes(0.003, 0.05);
    s.AngleNoise = 0.05 + sometimes(0.05, 0.45);
    s.Vibration = sometimes(0.03, 0.1);
    s.VibrationFrequency = between(0.1, 8);
    s.Drift = sometimes(0.002, 0.01);
    s.Outliers = sometimes(0.002, 0.01);
    s.Interval = sometimes(0.1, 0.67);
    s.PacketTime = sometimes(0.5, 1.3);
    s.PauseTime = sometimes(0.3, 4);
    s.PauseInterval = between(10, 60);
    HallSignals m = s;
    m.Reseed(seed + 1);
    m.Delay = sometimes(0.1, 0.5);
    return {s, m, sometimes(0.2, 5)};
  }
  // Where M is when S is turned: it follows once the coupling has no play left.
  double Follow(double angleS, double angleM) const { return std::clamp(angleM, angleS - Play / 2, angleS + Play / 2); }
  // In mm: the detectors are held above the shafts, so when M turns alone, it looks as if it moved sideways.
  double Sideways(double angle) const {
    constexpr double Height = 80;
    return Height * std::clamp(angle, -Play, Play) * std::numbers::pi / 180;
  }
  // In seconds.
  double ReadingInterval() const { return std::max(S.Interval, S.PacketTime); }
  // Until a detector has read the same often enough for its filters.
  double SettlingTime() const { return 10 * ReadingInterval() + M.Delay + S.PauseTime; }
};

}  // namespace Kavrel::Orvo
