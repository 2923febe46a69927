#pragma once

#include <array>
#include <cmath>

namespace Kavrel::Orvo {

// The plane of a value: horizontal or vertical.
enum class Direction { H, V };
inline constexpr std::array Directions{Direction::H, Direction::V};

// One value for each plane.
template <class T>
struct ByDirection {
  T H{};
  T V{};

  T& operator[](Direction direction) { return direction == Direction::V ? V : H; }
  T const& operator[](Direction direction) const { return direction == Direction::V ? V : H; }
};

// A division by a zero distance returns NaN, not infinity.
inline double NumberOrNone(double value) { return std::isfinite(value) ? value : NAN; }

// The misalignment of two coupled shafts: in each plane the offset at the coupling centre and the slope of the movable
// shaft against the stationary one. Offsets are lengths, angles are length per length; NaN means no result.
class IOffsetAngle {
 public:
  virtual ~IOffsetAngle() = default;

  virtual double Offset(Direction direction) const = 0;
  virtual double Angle(Direction direction) const = 0;

  double VerticalOffset() const { return Offset(Direction::V); }
  double VerticalAngle() const { return Angle(Direction::V); }
  double HorizontalOffset() const { return Offset(Direction::H); }
  double HorizontalAngle() const { return Angle(Direction::H); }
};

}  // namespace Kavrel::Orvo
