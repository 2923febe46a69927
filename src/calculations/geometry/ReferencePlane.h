#pragma once

#include <memory>
#include <optional>
#include <span>

#include "calculations/geometry/BestReference.h"
#include "calculations/numerics/Plane.h"

namespace Kavrel::Orvo {

// A point of a measured surface.
class IReferencePlanePoint {
 public:
  virtual ~IReferencePlanePoint() = default;

  virtual double X() const = 0;
  virtual double Y() const = 0;
  // The measured height; NaN while unmeasured.
  virtual double Z() const = 0;
  // The height relative to the reference plane.
  virtual double Value() const = 0;
};
using FlatnessPoint = std::shared_ptr<IReferencePlanePoint const>;

enum class ReferencePlaneMode { NoReference, SingleReferencePoint, ThreeReferencePoints, BestFit, ArbitraryPlane };
// Negative: all points are on or below the plane. Positive: on or above it.
enum class BestFitMode { Negative, Positive, AverageCentered, ZeroCentered, LeastSquares, None };

// The plane from which the heights of a surface are measured. Reference points are compared by identity.
class ReferencePlane {
 public:
  FlatnessPoint const& ReferencePoint1() const { return m_Points[0]; }
  FlatnessPoint const& ReferencePoint2() const { return m_Points[1]; }
  FlatnessPoint const& ReferencePoint3() const { return m_Points[2]; }
  ReferencePlaneMode Mode() const { return m_Mode; }
  // Throws std::logic_error before the first best fit.
  Orvo::BestFitMode BestFitMode() const;

  // The a, b, c and d of a·x + b·y + c·z = d.
  std::vector<double> ReferencePlaneCoefficients() const;
  void SetReferencePlaneCoefficients(std::span<double const> coefficients);
  void SetPlaneCoefficientsNormalized(double a, double b, double d) { m_Plane.SetPlaneCoefficients(a, b, 1, d); }
  void AddDifferencePlane(Plane const& plane) { m_Plane.AddPlane(plane); }

  // The height relative to the plane.
  double GetValue(IReferencePlanePoint const& point) const;
  double GetRefValue(double x, double y) const { return m_Plane.GetZ(x, y); }

  void Clear();
  void SetSingleReferencePoint(FlatnessPoint const& point);
  void SetThreeReferencePoints(FlatnessPoint p1, FlatnessPoint p2, FlatnessPoint p3);
  // Uses the three points whose plane fits the surface best. Does nothing when there are no such points. For a large
  // surface, call FindBestReference on another thread instead.
  void SetBestReference(std::vector<FlatnessPoint> const& points, BestReferenceMode mode);
  void SetBestFit(std::vector<FlatnessPoint> const& points, Orvo::BestFitMode mode);
  void SetArbitraryPlaneMode() { m_Mode = ReferencePlaneMode::ArbitraryPlane; }
  // Recalculates the plane after the height of a reference point has changed.
  void PointUpdated(FlatnessPoint const& point);

  // The user chooses reference points one by one. The first gives a horizontal plane; the second is pending until there
  // is a third.
  void SetReference(FlatnessPoint const& point);
  void ClearReference(FlatnessPoint const& point);
  // Whether the point can be a reference together with those chosen before.
  bool GoodAsRef(FlatnessPoint const& point) const;
  bool IsReference(FlatnessPoint const& point) const;
  bool IsPendingSelection(FlatnessPoint const& point) const { return point && point == m_PendingSelection; }

  // Whether the best three points are all among the given ones.
  static bool IsBestReference(std::vector<FlatnessPoint> const& points, BestReferenceMode mode,
                              std::vector<int> const& referenceIndex);
  // Whether the points are measured and not on one line, seen from above.
  static bool MakeGoodOrtogonalReference(FlatnessPoint const& p1, FlatnessPoint const& p2, FlatnessPoint const& p3);
  // The cosine, without its sign, of the angle at p2.
  static double CalcCos(SurfacePoint const& p1, SurfacePoint const& p2, SurfacePoint const& p3);

 private:
  Plane m_Plane;
  std::array<FlatnessPoint, 3> m_Points;
  FlatnessPoint m_PendingSelection;
  std::optional<Orvo::BestFitMode> m_BestFitMode;
  ReferencePlaneMode m_Mode = ReferencePlaneMode::NoReference;
};

// The current positions and heights.
std::vector<SurfacePoint> Snapshot(std::vector<FlatnessPoint> const& points);

}  // namespace Kavrel::Orvo
