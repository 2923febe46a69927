#pragma once

namespace Kavrel::Orvo {

// The vertical readings along one diagonal of a surface.
struct TwistAxis {
  double First = 0;
  double Middle = 0;
  double Last = 0;

  // The middle's height over the straight line through the ends.
  double MiddleReferenced() const { return Middle - (First + Last) / 2; }
};

struct TwistCalc {
  TwistAxis FirstAxis;
  TwistAxis SecondAxis;

  // How much the surface is twisted, as the height of its last point.
  double LastPointResult() const { return 2 * (SecondAxis.MiddleReferenced() - FirstAxis.MiddleReferenced()); }
};

}  // namespace Kavrel::Orvo
