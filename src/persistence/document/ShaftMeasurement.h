#pragma once

#include <list>

#include "calculations/tolerances/ShaftTolerancesSO.h"
#include "persistence/document/DetectorValuePair.h"
#include "persistence/document/MachinePart.h"

namespace Kavrel::Orvo {

// Values typed in for the manual method, in two planes; NaN while empty.
struct ManualEntryValue {
  double V1 = NAN, V2 = NAN, H1 = NAN, H2 = NAN;
  std::optional<QDateTime> TimeStamp{};  // missing in early files

  bool HasValue() const { return !std::isnan(V1) && !std::isnan(V2) && !std::isnan(H1) && !std::isnan(H2); }
};
void DescribeXml(XmlTable<ManualEntryValue>& xml);

// The state of the machine that a measurement documents.
enum class MeasurementAdjustmentState { AsFound, Adjusted, AsLeft };

// One measurement of one coupling. Sweeps have a data-point file too.
struct ShaftMeasurementData : DataStoragePart {
  MeasurementMethod Method = MeasurementMethod::NineTwelveThree;
  std::vector<DetectorValuePair> MeasurementData;
  std::vector<DetectorValuePair> AdjustmentData;  // stored while adjusting
  MeasurementAdjustmentState AdjustmentState = MeasurementAdjustmentState::AsFound;
  std::optional<ManualEntryValue> ManualEntry;
  bool Exclude = false;  // left out of the results
  int CouplingIndex = 0;
  // A machine of this coupling had been moved before. Early files have only the state, which in a train is that of all
  // couplings together.
  bool IsAfterMove = false;
  // A machine of this coupling was moved after this result, but the values of that move are deleted.
  bool IsOutdated = false;
  // Set once the soft foot of a machine beside this coupling was measured after this: how many of its adjustments are
  // from before that.
  std::optional<int> AdjustmentsBeforeSoftfoot;
  // A sweep that the user has not stopped: it is running, or was cut short.
  bool IsUnfinished = false;
  // The coupling's distances at that time, when the detectors were mounted elsewhere since; else NaN, for those that
  // the coupling has now.
  double SM = NAN, SC = NAN;
  double OtherSC = NAN;  // in the place of SC while the coupling has its other type

  ShaftMeasurementData() = default;
  // A new measurement starts excluded.
  ShaftMeasurementData(MeasurementMethod method, int couplingIndex)
      : Method(method), Exclude(true), CouplingIndex(couplingIndex) {}
};
void DescribeXml(XmlTable<ShaftMeasurementData>& xml);

// A series of measurements in the shaft program.
struct IHorizontalShaftMeasurement {
  virtual ~IHorizontalShaftMeasurement() = default;
};
void DescribeXml(XmlTypes<IHorizontalShaftMeasurement>& types);

struct ShaftMeasurement : IHorizontalShaftMeasurement {
  std::list<ShaftMeasurementData> MeasurementData;  // a list: the program keeps references to the records
  std::optional<ShaftTolerancesSO> ToleranceTable;
};
void DescribeXml(XmlTable<ShaftMeasurement>& xml);

// Found in files of earlier versions. Soft foot results are now in the SoftfootPart.
struct SoftfootMeasurement : IHorizontalShaftMeasurement {};
void DescribeXml(XmlTable<SoftfootMeasurement>& xml);

}  // namespace Kavrel::Orvo
