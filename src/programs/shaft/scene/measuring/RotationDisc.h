#pragma once

#include "programs/shaft/scene/measuring/TurnArrowController.h"
#include "scene/SceneContent.h"

namespace Kavrel::Orvo::Shaft {

// What the disc shows of the current measurement.
struct MeasuringProgress {
  MeasurementMethod Method = MeasurementMethod::Swaylo;
  Readings Values{};
  double ZeroOffset = 0;
  unsigned Blocking = 0;    // bit i: the shafts are too near value i
  bool IsReversed = false;  // of a sweep
};

// The disc around the measured coupling: coloured ring, sectors, a dot for each value, a needle and the turn arrow.
class RotationDisc {
 public:
  static constexpr float Radius = 1.4f;  // with the arrow

  // Returns whether the disc looks different now. A new measurement needs a new disc.
  bool Follow(MeasuringProgress const& progress);
  // At x on the shaft axis, with the needle at a clock angle.
  void Draw(SceneContent& content, float x, float needleAngle) const;

 private:
  struct Inputs {
    MeasurementMethod Method;
    std::size_t Count;
    float LastAngle;
    double ZeroOffset;
    unsigned Blocking;

    bool operator==(Inputs const&) const = default;
  };

  std::optional<Inputs> m_Inputs;
  SweepRecord m_Sweep;
  TurnArrowController m_TurnArrow;
  QList<QColor> m_Ring, m_Sectors;
  QList<std::pair<float, int>> m_Dots;  // clock angle and number of the value
};

// One colour for each degree: a sector around each of the first three values, red where the shafts are too near.
QList<QColor> SwayloSectors(Readings readings, double zeroOffset, unsigned blocking);
// Sector 0 is at 9 o'clock, 1 at 12 and 2 at 3.
QColor NineTwelveThreeSectorColor(int sector, int valuesTaken);

}  // namespace Kavrel::Orvo::Shaft
