/*
 * Supplies the quality figures of one measurement instance. Changes of the instance, the data
 * model or the values clear the stored total and raise "TotalQuality"; the next TotalQuality call
 * calculates it anew by the instance's method. The multipoint and uncoupled figures are worked out
 * at each call from Values and Coupling, while the sweep figures come from m_Sweep, which has
 * stores of its own that must be cleared before listeners are told.
 */
#include "programs/shaft/model/quality/ShaftQualityModel.h"

#include "programs/shaft/model/CalcObjectSync.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/ShaftMeasurementInstance.h"
#include "programs/shaft/model/quality/PointOfMeritScalingProvider.h"
#include "programs/shaft/model/quality/UncoupledSweepFigureOfMerit.h"

namespace Kavrel::Orvo::Shaft {
namespace {

// NaN stays NaN: the scales would turn a figure that could not be calculated into their best value, 110.
double FigureInPercent(double figure, double (*scale)(double) = PointOfMeritScalingProvider::GetScaledValueGeneral) {
  // The factor is 100 / 110, so the top of the scale becomes 100 percent. A figure of 1 is 100 on
  // the general scale and thus about 90.9 percent.
  return std::isnan(figure) ? NAN : scale(figure * 100) * 0.9090909361839294;
}

// What the detectors would read at that angle if the fit were exact.
OffsetAngleDataPair OffsetAngleDataPairFromPosAndAngle(OffsetAnglePosition const& position, double angle) {
  auto const reading = [angle](DetectorPosition const& detector) {
    OffsetAngleDataPoint point{.Angle = angle};
    // The inverse of the fit: a constant part plus one sine wave per turn. At angle 0 the reading
    // is Dr + Y.
    point.Y = detector.Dr + std::cos(point.Radians()) * detector.Y - std::sin(point.Radians()) * detector.X;
    return point;
  };
  return {0, reading(position.Stationary), reading(position.Movable)};
}

}  // namespace

QString DetectorValuePairWithOffsetAngleError::ToString() const {
  return QStringLiteral("[Index:%1,Value1:%2,Value2:%3]")
      .arg(Index ? QString::number(*Index) : QString(), Unit1value.ToString(), Unit2value.ToString());
}

ShaftQualityModel::ShaftQualityModel(ShaftMeasurementInstance& instance, ShaftDataModel& model)
    : m_Instance(instance), m_Model(model), m_Sweep(instance, instance.ZeroInclinometer()) {
  m_Subscriptions.push_back(instance.SubscribePropertyChanged([this](auto&, auto) { SetDirty(); }));
  m_Subscriptions.push_back(instance.InstanceChanged.Subscribe([this] { SetDirty(); }));
  m_Subscriptions.push_back(model.DataModelChanged.Subscribe([this] { SetDirty(); }));
  m_Subscriptions.push_back(instance.ValuesCollection().CollectionChanged.Subscribe([this](bool calculateNewResult) {
    // Only a running sweep changes the values without asking for a result, and it only appends.
    if (calculateNewResult)
      m_Sweep.SetDirty();
    else
      m_Sweep.OnValuesAppended();
    // Must follow the calls on m_Sweep: a listener may ask for the total at once, and it would be
    // stored from the old sweep figures.
    SetDirty();
    // Not raised while a sweep runs, as the list takes one more fit for each value.
    if (calculateNewResult) NotifyPropertyChanged("ValuesWithOffsetAngleError");
  }));
}

bool ShaftQualityModel::HasProperty(QLatin1StringView name) const {
  return name == u"ValuesWithOffsetAngleError" || NotifyPropertyChangedBase::HasProperty(name);
}

void ShaftQualityModel::SetDirty() {
  // Cleared before the notification, so that a listener reading TotalQuality gets a new figure.
  m_Quality.reset();
  NotifyPropertyChanged(PROPERTY_TOTALQUALITY);
}

ValuePairs ShaftQualityModel::Values() const { return m_Instance.ValuesCollection().Values(); }

MeritCoupling ShaftQualityModel::Coupling() const {
  int const index = m_Instance.Index();
  // The index may no longer fit the model. The NaN distances then carry on into the reliability
  // and the total, which become NaN too.
  if (index < 0 || index >= m_Model.CouplingCount()) return {};
  auto coupling = MeritCoupling::Of(m_Model.Coupling(index));
  OffsetAngleDistances const distances = m_Instance.Distances();
  // The tolerances are the coupling's, but the distances are those of the instance, which replace
  // the ones that Of has filled in.
  coupling.SM = distances.DistanceSM;
  coupling.SC = distances.DistanceSC;
  return coupling;
}

double ShaftQualityModel::TotalQuality() const {
  // The optional tells "not calculated" from NaN, so a method without a quality is stored as well.
  if (!m_Quality) {
    auto const method = m_Instance.Method();
    m_Quality = method == MeasurementMethod::MultiPoint       ? MultipointTotalFigureOfMerit()
                : method == MeasurementMethod::Sweep          ? SweepTotalFigureOfMerit()
                : method == MeasurementMethod::UncoupledSweep ? UncoupledSweepTotalFigureOfMerit()
                                                              : NAN;
  }
  return *m_Quality;
}

double ShaftQualityModel::MultipointTotalFigureOfMerit() const {
  return FigureInPercent(MultiPointFigureOfMerit::GetTotalFigureOfMerit(Values(), Coupling()));
}

double ShaftQualityModel::UncoupledSweepTotalFigureOfMerit() const {
  return FigureInPercent(UncoupledSweepFigureOfMerit::GetTotalFigureOfMerit(Values(), Coupling()));
}

double ShaftQualityModel::StatisticalFigureOfMerit() const {
  return FigureInPercent(MultiPointFigureOfMerit::GetStatisticalFigureOfMerit(Values()));
}

double ShaftQualityModel::TemperatureFigureOfMerit() const {
  return FigureInPercent(MultiPointFigureOfMerit::GetTemperatureFigureOfMerit(Values(), Coupling().SM),
                         PointOfMeritScalingProvider::GetScaledValueTemperature);
}

double ShaftQualityModel::OrderFigureOfMerit() const {
  // The order figure is 0, 0.9 or 1. On its scale 0.9 becomes 70, about 63.6 percent, and 1
  // becomes 105, about 95.5 percent.
  return FigureInPercent(MultiPointFigureOfMerit::GetOrderFigureOfMerit(Values()),
                         PointOfMeritScalingProvider::GetScaledValueOrder);
}

double ShaftQualityModel::ReliabilityFigureOfMerit() const {
  return FigureInPercent(MultiPointFigureOfMerit::GetReliabilityFigureOfMerit(Values(), Coupling()));
}

double ShaftQualityModel::UncoupledSweepStability() const {
  // Goes straight to percent, without a scale or the factor of FigureInPercent.
  return UncoupledSweepFigureOfMerit::SampleCountFigureOfMerit(Values()) * 100;
}

double ShaftQualityModel::RotationEvenness() const {
  return UncoupledSweepFigureOfMerit::RotationEvennessFigureOfMerit(Values()) * 100;
}

// Fits all values once, then fits each value again with two ideal ones taken from that first fit.
// A value that lies exactly on the common fit changes nothing and has errors near 0; a stray one
// pulls its small fit away and shows a large error.
std::vector<DetectorValuePairWithOffsetAngleError> ShaftQualityModel::ValuesWithOffsetAngleError() const {
  ValuePairs const values = Values();
  if (values.size() < 3) return {};
  auto const coupling = Coupling();
  double const zero = m_Instance.ZeroInclinometer();
  auto const pairs = CreateOffsetAngleDataPairs(values, MeasurementMethod::MultiPoint, zero);

  Orvo::OffsetAngle all({coupling.SM, coupling.SC}), three(all.Distances);
  // Both fits need the same distances and fixture offset, or their difference would not come from
  // the value alone. The first value's offset stands for all.
  all.PsdFixtureOffset = three.PsdFixtureOffset = values.front().Unit2value.PsdFixtureOffset;
  all.SetMeasurementPoints(pairs);

  std::vector<DetectorValuePairWithOffsetAngleError> errors;
  for (std::size_t i = 0; i < values.size(); ++i) {
    // The zero is taken off here as it was handed over for the pairs, so that the ideal points lie
    // relative to pairs[i]. This relies on pairs having one entry per value, in the same order.
    double const angle = values[i].Unit2value.Incl - zero;
    // Spacing of 120 degrees gives the three points the most even coverage of the turn.
    three.SetMeasurementPoints({pairs[i], OffsetAngleDataPairFromPosAndAngle(all.Position_Ychannel(), angle - 120),
                                OffsetAngleDataPairFromPosAndAngle(all.Position_Ychannel(), angle + 120)});
    auto const error = [&](double (IOffsetAngle::*value)(Direction) const) {
      // The larger deviation of the horizontal and the vertical direction counts.
      return std::max(std::abs((all.*value)(Direction::H) - (three.*value)(Direction::H)),
                      std::abs((all.*value)(Direction::V) - (three.*value)(Direction::V)));
    };
    errors.push_back({values[i], error(&IOffsetAngle::Offset), error(&IOffsetAngle::Angle)});
  }
  return errors;
}

}  // namespace Kavrel::Orvo::Shaft
