#pragma once

#include <array>

namespace Kavrel::Orvo::Pulvo {

// A motor with feet at given positions, and the readings that follow from them. In mm, seen from the side of the
// sheaves: x to the right, y up, z away from the viewer. The laser's plane is z = 0.
struct ModelSheave {
  bool IsLeft = false;
  double F1F2 = 400;
  double F2Higher = 0, F2NearerToS = 0;  // than F1
  double StandsOut = 0;                  // the face at the second sensor, towards the viewer

  std::array<double, 3> Readings() const {
    double const toS = IsLeft ? 1 : -1;
    // The face is at right angles to the shaft, which runs from F1 to F2.
    double const shaft[] = {toS * F2NearerToS, F2Higher, F1F2};
    // The device points at the laser, so on the right it is upside down.
    double const sensors[3][2] = {{0, 0}, {toS * 40, toS * 20}, {toS * 40, toS * -20}};
    std::array<double, 3> readings;
    for (int i = 0; i < 3; ++i) {
      double const dx = sensors[i][0] - sensors[1][0], dy = sensors[i][1] - sensors[1][1];
      double const z = -StandsOut - (shaft[0] * dx + shaft[1] * dy) / shaft[2];
      readings[i] = -z;
    }
    return readings;
  }
};

}  // namespace Kavrel::Orvo::Pulvo
