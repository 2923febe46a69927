#pragma once

#include <array>
#include <vector>

namespace Kavrel::Orvo {

struct SurfacePoint {
  double X, Y;
  double Z;  // NaN while unmeasured
};

std::vector<SurfacePoint> MeasuredPoints(std::vector<SurfacePoint> const& points);

// How a plane through three points is scored: by the peak-to-peak of all heights relative to it, or by their root mean
// square (RMS). Negative allows no height above the plane, Positive none below it.
enum class BestReferenceMode { Negative, Positive, Global, NegativeRMS, PositiveRMS, GlobalRMS };

// Indices i > j > k of three points, (-1, 0, 0) when no three qualify.
using ReferenceTriple = std::array<int, 3>;

// The three measured points whose plane fits the surface best; the first in index order wins a tie. Works on its own
// copy, so that a large surface can be searched on another thread: 400 points take a tenth of a second, by root mean
// square about ten seconds.
ReferenceTriple FindBestReference(std::vector<SurfacePoint> const& points, BestReferenceMode mode);

// False for unmeasured points, and for points that are on one line when seen from above.
bool MakesGoodReference(SurfacePoint const& p1, SurfacePoint const& p2, SurfacePoint const& p3);

}  // namespace Kavrel::Orvo
