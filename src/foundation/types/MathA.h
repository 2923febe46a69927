#pragma once

// Arithmetic of angles in degrees. An angle that is infinite or not a number gives NaN.
namespace Kavrel::Orvo::MathA {

// Into 0 to 360; both ends stay as they are.
double AdjustAngle(double p);
// Into the range above -180 and up to 180.
double AdjustAngle180(double p);
// The smaller angle between two directions, 0 to 180.
double AngleDiff(double a1, double a2);
// The direction in the middle of two that are in 0 to 360; may be negative.
double AverageNoAdjust(double a1, double a2);
double Average(double a1, double a2);

}  // namespace Kavrel::Orvo::MathA
