#pragma once

#include <map>

#include "programs/straightness/model/StraightnessResult.h"

namespace Kavrel::Orvo::Straightness {

struct RefOffset {
  double V = 0, H = 0;
};

// The centre of a bore against the beam. A fit is slow, so it is kept until the bore's readings change.
struct BoreFit {
  double V = NAN, H = NAN;
  std::vector<BoreCenterResultPointValue> Readings;
};
using BoreFits = std::map<QUuid, BoreFit>;  // by the id of the bore

// The user sees whole millimetres.
inline bool IsSameDistance(double a, double b) { return std::abs(a - b) < 1; }

// One calculation over the points of a measurement, which must outlive it.
struct ResultCalculation {
  std::vector<StraightnessMeasurementPoint> const& Points;
  std::vector<QUuid> const& RefPoints;
  RefMode Mode;
  StraightnessAppMode AppMode;

  // Of points at the same distance, a result with a reference line has only the last one. A straightness best fit
  // leaves out the unmeasured points, except the newest.
  StraightnessResult CalculateResult(BoreFits& fits) const;
  // What must be added to a live value to make it relative to the reference line; 0 without a line.
  RefOffset GetRefOffsetForDistance(double distance) const;
  // There are points, and each has a distance of its own.
  bool DistancesReady() const;
};

// Whether readings at these angles, in degrees, are spread widely enough to fit the centre of a bore.
bool HasAngleSpread(std::vector<double> angles);
inline constexpr int MinPts = 3, MaxPts = 50;  // readings of one bore

}  // namespace Kavrel::Orvo::Straightness
