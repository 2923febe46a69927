#include "calculations/geometry/ReferencePlane.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "calculations/geometry/ReferencePlaneFunction.h"
#include "calculations/numerics/NelderMead.h"

namespace Kavrel::Orvo {
namespace {

SurfacePoint At(FlatnessPoint const& point) { return {point->X(), point->Y(), point->Z()}; }

// Points on one line do not determine the tilt across it. Because of rounding, the fit would still return some plane.
bool SpanAPlane(std::vector<SurfacePoint> const& points) {
  double x = 0, y = 0, xx = 0, yy = 0, xy = 0;
  for (auto const& point : points) x += point.X / points.size(), y += point.Y / points.size();
  for (auto const& point : points) {
    xx += (point.X - x) * (point.X - x);
    yy += (point.Y - y) * (point.Y - y);
    xy += (point.X - x) * (point.Y - y);
  }
  return xx * yy - xy * xy > 1e-12 * (xx + yy) * (xx + yy);
}

Plane LeastSquares(std::vector<SurfacePoint> const& points) {
  auto const measured = MeasuredPoints(points);
  if (!SpanAPlane(measured)) throw SingularMatrixException();
  Matrix positions(static_cast<int>(measured.size()), 3);
  Matrix heights(positions.RowCount(), 1);
  for (int i = 0; i < positions.RowCount(); ++i) {
    positions.Item(i, 0) = measured[i].X;
    positions.Item(i, 1) = measured[i].Y;
    positions.Item(i, 2) = 1;
    heights.Item(i, 0) = measured[i].Z;
  }
  auto const fit = Matrix::Regress(positions, heights).ToArray();
  Plane plane;
  plane.SetInclinedZPlane(fit[0], fit[1], fit[2]);
  return plane;
}

// The plane with the smallest peak-to-peak of the heights. The mode decides its offset.
Plane MinimumZone(std::vector<SurfacePoint> const& points, BestFitMode mode) {
  ReferencePlaneFunction const function(points);
  auto const tilt =
      NelderMeadSimplex::NelderMead::Regress({{-0.5, 2}, {-0.5, 2}}, 1e-9, 1000, [&](auto const& constants) {
        return function.PeakToPeak(constants);
      }).Constants;
  double const offset = mode == BestFitMode::Negative          ? function.Max(tilt)
                        : mode == BestFitMode::Positive        ? function.Min(tilt)
                        : mode == BestFitMode::AverageCentered ? function.Average(tilt)
                                                               : (function.Max(tilt) + function.Min(tilt)) / 2;
  Plane plane;
  plane.SetInclinedZPlane(tilt[0], tilt[1], offset);
  return plane;
}

}  // namespace

std::vector<SurfacePoint> Snapshot(std::vector<FlatnessPoint> const& points) {
  std::vector<SurfacePoint> surface;
  std::ranges::transform(points, std::back_inserter(surface), At);
  return surface;
}

BestFitMode ReferencePlane::BestFitMode() const {
  if (!m_BestFitMode) throw std::logic_error("Best fit not set");
  return *m_BestFitMode;
}

std::vector<double> ReferencePlane::ReferencePlaneCoefficients() const {
  return {m_Plane.A(), m_Plane.B(), m_Plane.C(), m_Plane.D()};
}

void ReferencePlane::SetReferencePlaneCoefficients(std::span<double const> coefficients) {
  if (coefficients.size() != 4) {
    throw std::invalid_argument("The array must contain exactly 4 elements; the plane coefficients A, B, C, D.");
  }
  m_Plane.SetPlaneCoefficients(coefficients[0], coefficients[1], coefficients[2], coefficients[3]);
}

double ReferencePlane::GetValue(IReferencePlanePoint const& point) const {
  return m_Mode == ReferencePlaneMode::NoReference ? point.Z() : point.Z() - m_Plane.GetZ(point.X(), point.Y());
}

void ReferencePlane::Clear() {
  m_Plane.Clear();
  m_Points = {};
  m_PendingSelection = nullptr;
  m_Mode = ReferencePlaneMode::NoReference;
}

void ReferencePlane::SetSingleReferencePoint(FlatnessPoint const& point) {
  m_Plane.SetConstantZPlane(point->Z());
  m_Points = {point, nullptr, nullptr};
  m_Mode = ReferencePlaneMode::SingleReferencePoint;
}

void ReferencePlane::SetThreeReferencePoints(FlatnessPoint p1, FlatnessPoint p2, FlatnessPoint p3) {
  m_Plane.SetPlane(p1->X(), p1->Y(), p1->Z(), p2->X(), p2->Y(), p2->Z(), p3->X(), p3->Y(), p3->Z());
  m_Points = {std::move(p1), std::move(p2), std::move(p3)};
  m_PendingSelection = nullptr;
  m_Mode = ReferencePlaneMode::ThreeReferencePoints;
}

void ReferencePlane::SetBestReference(std::vector<FlatnessPoint> const& points, BestReferenceMode mode) {
  auto const [i, j, k] = FindBestReference(Snapshot(points), mode);
  if (i >= 0) SetThreeReferencePoints(points[i], points[j], points[k]);
}

void ReferencePlane::SetBestFit(std::vector<FlatnessPoint> const& points, Orvo::BestFitMode mode) {
  if (mode == BestFitMode::None) {
    Clear();
    return;
  }
  auto const surface = Snapshot(points);
  m_Plane = mode == BestFitMode::LeastSquares ? LeastSquares(surface) : MinimumZone(surface, mode);
  m_Points = {};
  m_PendingSelection = nullptr;
  m_BestFitMode = mode;
  m_Mode = ReferencePlaneMode::BestFit;
}

void ReferencePlane::PointUpdated(FlatnessPoint const& point) {
  if (!IsReference(point)) return;
  if (m_Mode == ReferencePlaneMode::ThreeReferencePoints) {
    SetThreeReferencePoints(m_Points[0], m_Points[1], m_Points[2]);
  } else if (m_Mode == ReferencePlaneMode::SingleReferencePoint) {
    SetSingleReferencePoint(point);
  }
}

void ReferencePlane::SetReference(FlatnessPoint const& point) {
  if (IsReference(point) || IsPendingSelection(point)) return;
  if (m_Mode == ReferencePlaneMode::ThreeReferencePoints) {
    SetThreeReferencePoints(m_Points[1], m_Points[2], point);
  } else if (m_Mode != ReferencePlaneMode::SingleReferencePoint) {
    SetSingleReferencePoint(point);
  } else if (m_PendingSelection) {
    SetThreeReferencePoints(m_Points[0], m_PendingSelection, point);
  } else {
    m_PendingSelection = point;
  }
}

void ReferencePlane::ClearReference(FlatnessPoint const& point) {
  if (IsPendingSelection(point)) {
    m_PendingSelection = nullptr;
  } else if (!IsReference(point)) {
    return;
  } else if (m_Mode == ReferencePlaneMode::ThreeReferencePoints) {
    FlatnessPoint const first = m_Points[point == m_Points[0] ? 1 : 0];
    m_PendingSelection = m_Points[point == m_Points[2] ? 1 : 2];
    SetSingleReferencePoint(first);
  } else if (m_PendingSelection) {
    SetSingleReferencePoint(std::exchange(m_PendingSelection, nullptr));
  } else {
    Clear();
  }
}

bool ReferencePlane::GoodAsRef(FlatnessPoint const& point) const {
  if (m_Mode == ReferencePlaneMode::ThreeReferencePoints) {
    return MakeGoodOrtogonalReference(m_Points[1], m_Points[2], point);
  }
  return m_Mode != ReferencePlaneMode::SingleReferencePoint || !m_PendingSelection ||
         MakeGoodOrtogonalReference(m_Points[0], m_PendingSelection, point);
}

bool ReferencePlane::IsReference(FlatnessPoint const& point) const {
  return point && std::ranges::find(m_Points, point) != m_Points.end();
}

bool ReferencePlane::IsBestReference(std::vector<FlatnessPoint> const& points, BestReferenceMode mode,
                                     std::vector<int> const& referenceIndex) {
  return std::ranges::all_of(FindBestReference(Snapshot(points), mode), [&](int index) {
    return std::ranges::find(referenceIndex, index) != referenceIndex.end();
  });
}

bool ReferencePlane::MakeGoodOrtogonalReference(FlatnessPoint const& p1, FlatnessPoint const& p2,
                                                FlatnessPoint const& p3) {
  return MakesGoodReference(At(p1), At(p2), At(p3));
}

double ReferencePlane::CalcCos(SurfacePoint const& p1, SurfacePoint const& p2, SurfacePoint const& p3) {
  double const ux = p1.X - p2.X, uy = p1.Y - p2.Y, uz = p1.Z - p2.Z;
  double const vx = p3.X - p2.X, vy = p3.Y - p2.Y, vz = p3.Z - p2.Z;
  return std::abs(ux * vx + uy * vy + uz * vz) / (std::hypot(ux, uy, uz) * std::hypot(vx, vy, vz));
}

}  // namespace Kavrel::Orvo
