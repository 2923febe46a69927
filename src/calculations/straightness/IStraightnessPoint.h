#pragma once

#include <QString>
#include <memory>
#include <vector>

namespace Kavrel::Orvo {

// All that a reference line needs of a point. Distances and values are in the system's length unit. Points are
// owned by shared pointers: the reference line keeps weak ones to its reference points.
class IStraightnessPoint : public std::enable_shared_from_this<IStraightnessPoint> {
 public:
  virtual ~IStraightnessPoint() = default;

  virtual double VerticalRawValue() const = 0;
  virtual double HorizontalRawValue() const = 0;
  // Relative to the reference line.
  virtual double VerticalValueReferenced() const = 0;
  virtual double HorizontalValueReferenced() const = 0;
  virtual double Distance() const = 0;
  virtual bool IsReferencePoint() const = 0;
  virtual void SetIsReferencePoint(bool value) = 0;
  // The reference line passes a reference point at its raw value plus this offset.
  virtual double HorizontalReferenceOffset() const = 0;
  virtual void SetHorizontalReferenceOffset(double value) = 0;
  virtual double VerticalReferenceOffset() const = 0;
  virtual void SetVerticalReferenceOffset(double value) = 0;
  virtual QString Name() const = 0;
};

// A row of points as the best fit and the statistics see it: the points with values, in order of distance.
class IStraightnessMeasurementPoints {
 public:
  virtual ~IStraightnessMeasurementPoints() = default;

  virtual std::vector<double> DistancesWithValues() const = 0;
  virtual std::vector<double> HorizontalValues() const = 0;
  virtual std::vector<double> VerticalValues() const = 0;
  virtual std::vector<double> HorizontalRawValues() const = 0;
  virtual std::vector<double> VerticalRawValues() const = 0;
  // The point behind the value of that index.
  virtual IStraightnessPoint& PointWithValues(int index) const = 0;
};

}  // namespace Kavrel::Orvo
