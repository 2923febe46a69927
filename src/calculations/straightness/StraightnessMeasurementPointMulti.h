#pragma once

#include <optional>

#include "calculations/numerics/Matrix.h"
#include "calculations/straightness/StraightnessEllipse.h"
#include "calculations/straightness/StraightnessMeasurementPointBase.h"

namespace Kavrel::Orvo {

// The centre of a bore from readings of the vertical axis at any rotation angles: a least-squares circle and, when
// the angles surround the bore well enough, an ellipse, blended by a weight that grows with their spread. Without a
// fit the raw values are NaN.
class StraightnessMeasurementPointMulti : public StraightnessMeasurementPointBase,
                                          public IStraightnessMeasurementPointMulti {
 public:
  StraightnessMeasurementPointMulti(double distance, QString const& name);

  void AddMeasurementRecord(StraightnessReading const& reading, bool calculateResult);
  void RemoveMeasurementRecord(StraightnessReading const& reading);
  void ReCalculatePosition();
  void ClearValue();

  bool HasValues() const override { return m_MeasurementRecords.size() > 2 && m_Circle; }
  bool HasValuesEllipse() const { return m_MeasurementRecords.size() > 4 && m_Ellipse; }
  bool HasRoundnessValue() const { return m_MeasurementRecords.size() > 4; }
  double WeightFactorEllipse() const;
  bool SingularMeasurementValuesCircle() const;
  bool SingularMeasurementValuesEllipse() const;

  // 0 without that fit. The PSD distance is the fit's constant term.
  double VerticalRawValueCircle() const { return Circle().Vertical; }
  double HorizontalRawValueCircle() const { return Circle().Horizontal; }
  double PsdDistanceCircle() const { return Circle().Constant; }
  double VerticalRawValueEllipse() const { return Ellipse().LaserV; }
  double HorizontalRawValueEllipse() const { return Ellipse().LaserH; }
  double PsdDistanceEllipse() const { return Ellipse().PsdYOffset; }
  double EllipseMeanRadialVariation() const { return -0.5 * Ellipse().AbDiff; }
  double MeanRadius() const { return -(ConstantTerm() + WeightFactorEllipse() * EllipseMeanRadialVariation()); }

  // Roundness of the bore; NaN when the readings do not surround it well enough.
  double OvalityValue() const;
  // Until the next fit.
  void SetOvalityValue(double value) { m_Ovality = value; }
  double FittingRMS() const;
  double MaxRadialDeviation() const;
  double MinRadialDeviation() const;

  // What the detector would read at an angle in radians.
  double EvaluatePSD_Circle_Rad(double angle) const;
  double EvaluatePSD_Ellipse_Rad(double angle) const;
  double GetRadialDeviationFromEllipse(int index) const;
  // NaN when the readings do not allow an ellipse.
  double GetRadialDeviationFromEllipse(StraightnessReading const& reading) const;
  double GetRadialDeviationFromCircle(StraightnessReading const& reading) const;
  // The distance between the ellipse and the circle.
  double GetRadialDeviationFromCircle(double angle) const;

  // A live reading updates the axis that it is nearest to: the vertical one at 12 and 6 o'clock.
  MultiPointLiveMode LiveMode() const override;
  void SetLiveAt3(StraightnessReading const& reading) override { SetLiveAnyAngle(reading); }
  void SetLiveAt6(StraightnessReading const& reading) override { SetLiveAnyAngle(reading); }
  void SetLiveAt9(StraightnessReading const& reading) override { SetLiveAnyAngle(reading); }
  void SetLiveAt12(StraightnessReading const& reading) override { SetLiveAnyAngle(reading); }
  void SetLiveAnyAngle(StraightnessReading const& reading);
  // Solves both axes from two readings.
  void SetLiveVerticalHorizontal(StraightnessReading reading1, StraightnessReading reading2);
  // Solves both axes from this reading and the last one of the other axis, if there is one.
  void SetQuillo(StraightnessReading const& reading);
  static bool IsVerticalLiveCompensation(double angleDegrees);
  StraightnessReading GetHorizontalLiveRecord() const override { return m_LiveHorizontal; }
  StraightnessReading GetVerticalLiveRecord() const override { return m_LiveVertical; }
  void ClearLive() override;
  void ClearAll() override;

 private:
  struct CircleSolution {
    double Vertical = 0;
    double Horizontal = 0;
    double Constant = 0;
  };
  enum class PreviousLive { Never, Horizontal, Vertical };

  CircleSolution Circle() const { return m_Circle.value_or(CircleSolution()); }
  StraightnessEllipse Ellipse() const { return m_Ellipse.value_or(StraightnessEllipse()); }
  double ConstantTerm() const;
  double WeightedRadius(double angle) const;
  CircleSolution FitCircle() const;
  StraightnessEllipse FitEllipse() const;
  std::vector<double> RadialDeviations() const;
  void UpdateResult();
  void ForgetLive();

  double m_Ovality = 0;
  std::optional<CircleSolution> m_Circle;
  std::optional<StraightnessEllipse> m_Ellipse;
  StraightnessReading m_LiveHorizontal;
  StraightnessReading m_LiveVertical;
  PreviousLive m_PreviousLive = PreviousLive::Never;
};

}  // namespace Kavrel::Orvo
