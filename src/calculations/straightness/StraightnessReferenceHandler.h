#pragma once

#include <array>

#include "calculations/straightness/IStraightnessPoint.h"

namespace Kavrel::Orvo {

enum class StraightnessReferenceMode {
  NoReference,  // the saved line, if any, else zero
  CustomReference,
  SingleReferencePoint,  // a level line through one point
  TwoReferencePoints,
  ReferenceLineBestFitNegative,  // all points on or below the line
  ReferenceLineBestFitPositive,  // all points on or above the line
  ReferenceLineBestFitAroundZero,
  ReferenceLineBestFitAverage,
  BestVerticalReferencePointsTotal,  // these six behave like TwoReferencePoints once set
  BestVerticalReferencePointsAllNegative,
  BestVerticalReferencePointsAllPositive,
  BestHorizontalReferencePointsTotal,
  BestHorizontalReferencePointsAllNegative,
  BestHorizontalReferencePointsAllPositive
};

struct StraightLine {
  double Incline = 0;
  double Offset = 0;

  double At(double distance) const { return Incline * distance + Offset; }
};

// The reference lines of a row of points, one for each axis. The last best fit is saved; it is used again when the last
// reference point has been removed.
class StraightnessReferenceHandler {
 public:
  virtual ~StraightnessReferenceHandler() = default;

  StraightnessReferenceMode Mode() const { return m_Mode; }
  // Null unless the mode has that many reference points.
  std::shared_ptr<IStraightnessPoint> ReferencePoint1() const;
  std::shared_ptr<IStraightnessPoint> ReferencePoint2() const;
  bool IsReferencePoint(IStraightnessPoint const& point) const;

  // The value minus the line at that distance.
  double GetVerticalReferenceValue(double distance, double value);
  double GetHorizontalReferenceValue(double distance, double value);
  // Computes the line again for every referenced value.
  bool ForceUpdate = false;

  // A third reference point replaces the oldest.
  virtual void SetReferencePoint(IStraightnessPoint& point);
  virtual void UnsetReferencePoint(IStraightnessPoint& point);
  virtual void UpdateReferencePointCalculations();
  void SwapReferencePoint(IStraightnessPoint& newReferencePoint, IStraightnessPoint& oldReferencePoint);
  void SetBestReferences(IStraightnessPoint& first, IStraightnessPoint& second, StraightnessReferenceMode mode);
  // Back to the saved line.
  void ClearReferences();
  // Back to no line at all, for new data.
  void ForgetReferences();

  // Sets and saves the line.
  void SetReferenceLineBestFit(StraightLine const& vertical, StraightLine const& horizontal,
                               StraightnessReferenceMode mode);
  // Sets the line and keeps the saved one.
  void SetCustomReferenceLine(StraightLine const& vertical, StraightLine const& horizontal);
  void SaveOld() { m_Old = {m_Mode, m_Vertical, m_Horizontal}; }
  void SetOld();

 protected:
  StraightLine m_Vertical;
  StraightLine m_Horizontal;

 private:
  struct SavedLine {
    StraightnessReferenceMode Mode = StraightnessReferenceMode::NoReference;  // none is saved
    StraightLine Vertical, Horizontal;
  };
  bool HasTwoReferencePoints() const;

  StraightnessReferenceMode m_Mode = StraightnessReferenceMode::NoReference;
  SavedLine m_Old;
  std::array<std::weak_ptr<IStraightnessPoint>, 2> m_ReferencePoints;
};

}  // namespace Kavrel::Orvo
