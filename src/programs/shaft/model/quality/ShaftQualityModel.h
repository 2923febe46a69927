#pragma once

#include "foundation/NotifyPropertyChangedBase.h"
#include "programs/shaft/model/quality/MultiPointFigureOfMerit.h"
#include "programs/shaft/model/quality/SweepFigureOfMerit.h"

namespace Kavrel::Orvo::Shaft {

class ShaftDataModel;
class ShaftMeasurementInstance;

// A value, and how far the result would move if it were combined with two ideal values in place of all the others.
struct DetectorValuePairWithOffsetAngleError : DetectorValuePair {
  double OffsetError = NAN;
  double AngleError = NAN;

  QString ToString() const;
};

// How far one measurement can be trusted; all figures are in percent. Raises "TotalQuality" whenever they may have
// changed, and "ValuesWithOffsetAngleError" when the values have changed with a new result.
class ShaftQualityModel : public NotifyPropertyChangedBase {
  Q_OBJECT
  Q_PROPERTY(double TotalQuality READ TotalQuality)

 public:
  static constexpr char const* PROPERTY_TOTALQUALITY = "TotalQuality";

  // Subscribes to the instance and its values: the instance must construct this member last.
  ShaftQualityModel(ShaftMeasurementInstance& instance, ShaftDataModel& model);

  void SetDirty();

  // By the instance's method; NaN for a method that has no quality.
  double TotalQuality() const;
  double SweepTotalFigureOfMerit() const { return m_Sweep.TotalFigureOfMerit(); }
  double MultipointTotalFigureOfMerit() const;
  double UncoupledSweepTotalFigureOfMerit() const;

  double StatisticalFigureOfMerit() const;
  double TemperatureFigureOfMerit() const;
  double OrderFigureOfMerit() const;
  double ReliabilityFigureOfMerit() const;
  double UncoupledSweepStability() const;
  double RotationEvenness() const;

  SweepFigureOfMerit const& SweepQualityProvider() const { return m_Sweep; }
  // See SweepFigureOfMerit.
  Orvo::OffsetAngle const& OffsetAngle() const { return m_Sweep.OffsetAngle(); }
  void SetOffsetAngle(std::unique_ptr<Orvo::OffsetAngle> fit) {
    m_Sweep.SetOffsetAngle(std::move(fit));
    SetDirty();
  }

  // Calculated at each call; empty with fewer than three values.
  std::vector<DetectorValuePairWithOffsetAngleError> ValuesWithOffsetAngleError() const;

 private:
  bool HasProperty(QLatin1StringView name) const override;
  ValuePairs Values() const;
  // The distances are NaN when the coupling has been removed.
  MeritCoupling Coupling() const;

  ShaftMeasurementInstance& m_Instance;
  ShaftDataModel& m_Model;
  SweepFigureOfMerit m_Sweep;
  mutable std::optional<double> m_Quality;
  std::vector<Subscription> m_Subscriptions;
};

}  // namespace Kavrel::Orvo::Shaft
