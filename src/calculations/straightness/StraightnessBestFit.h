#pragma once

#include "calculations/straightness/LineFit.h"

namespace Kavrel::Orvo {

enum class BestFitOptimization { PeakToPeak, LeastSquares };

// Finds reference lines for a row of points and sets them in the row's reference handler. Both must outlive it.
class StraightnessBestFit {
 public:
  StraightnessBestFit(IStraightnessMeasurementPoints const& row, StraightnessReferenceHandler& references)
      : m_Row(row), m_References(references) {}

  // Does nothing when an axis has fewer than two readings.
  void BestFit(StraightnessReferenceMode refMode, BestFitOptimization optimization);

  // Make the best pair of points, if there is one, the reference points of both axes.
  void BestVerticalReferences(StraightnessBestReferenceType type);
  void BestHorizontalReference(StraightnessBestReferenceType type);

  // Least squares with some points, given by their index among those with values, on, under or over the line. False,
  // and nothing is changed, when there is no such line.
  bool BestConstrainedReferencesExperimental(std::vector<int> const& equalityConstrained,
                                             std::vector<int> const& constrainedUnder,
                                             std::vector<int> const& constrainedOver);

  // Lines through two points for each axis, without points through the first and the last reading.
  void InitCustomReference(PointD const& verticalP1, PointD const& verticalP2, PointD const& horizontalP1,
                           PointD const& horizontalP2);
  void InitCustomReference();
  void MoveRefPoint1(double vertical, double horizontal);
  void MoveRefPoint2(double vertical, double horizontal);
  PointD const& CustomVerticalReferenceLineP1() const { return m_VerticalP1; }
  PointD const& CustomVerticalReferenceLineP2() const { return m_VerticalP2; }
  PointD const& CustomHorizontalReferenceLineP1() const { return m_HorizontalP1; }
  PointD const& CustomHorizontalReferenceLineP2() const { return m_HorizontalP2; }

  // The angle of the line from p2 to p1 in degrees, folded into [-90, 90].
  static double AngleToHorizon(PointD const& p1, PointD const& p2);

 private:
  using ModesByType = std::array<StraightnessReferenceMode, 3>;
  void SetBestPair(std::vector<double> const& rawValues, StraightnessBestReferenceType type, ModesByType const& modes);
  void SetCustomLines();

  IStraightnessMeasurementPoints const& m_Row;
  StraightnessReferenceHandler& m_References;
  PointD m_VerticalP1, m_VerticalP2, m_HorizontalP1, m_HorizontalP2;
};

}  // namespace Kavrel::Orvo
