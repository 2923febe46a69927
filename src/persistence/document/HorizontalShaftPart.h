#pragma once

#include <set>

#include "persistence/document/ShaftMeasurement.h"

namespace Kavrel::Orvo {

// Thermal growth at one side of a coupling; NaN while not entered.
struct ThermalCompensationOffsetAngle {
  double Offset = NAN;
  double Angle = NAN;

  void Clear() { *this = {}; }
};
void DescribeXml(XmlTable<ThermalCompensationOffsetAngle>& xml);

// Thermal growth at the first and at the last input position of a machine; NaN while not entered.
struct ThermalCompensationMachine {
  double First = NAN;
  double Last = NAN;
};
void DescribeXml(XmlTable<ThermalCompensationMachine>& xml);

// Lengths in mm; NaN while not entered.
struct ShaftCoupling {
  double RPM = NAN;
  double Diameter = NAN;
  double SM = NAN;  // between the detectors
  double SC = NAN;  // from the stationary detector to the coupling's centre
  TrainItemType CouplingType = TrainItemType::ShortFlex;
  double AB = NAN;
  // What was entered for the other type: S-C of one and S-A of the other are different distances.
  double OtherSC = NAN, OtherAB = NAN;
  std::optional<ShaftTolerancesSO> ToleranceTable;
  ThermalCompensationOffsetAngle SHorizontalCompensation, MHorizontalCompensation;
  ThermalCompensationOffsetAngle SVerticalCompensation, MVerticalCompensation;
  // One of its machines was moved, perhaps at its other end, since the first measurement.
  bool IsMoved = false;
  // The distance from M to the first foot, and from the last foot to S, was calculated when the detectors were mounted
  // elsewhere. It follows SM and SC until the user enters it.
  bool IsFromMCalculated = false, IsToSCalculated = false;
  bool FollowOtherSC = false;  // the SC of the other type
};
void DescribeXml(XmlTable<ShaftCoupling>& xml);

struct HorizontalShaftMachine {
  std::map<int, double> Distances;  // by foot; one that is not entered has no entry
  QString Name;
  int NumberofFeetPair = 0;
  std::optional<ThermalCompensationOffsetAngle> HorizontalCompensation, VerticalCompensation;  // in old files only
  float FlangeDiameter = NAN;
  std::vector<int> LockedFeet;
  int Bolts = 0;
  TrainItemType TypeIdentifier = TrainItemType::NoMachine;
  bool IsFlipped = false;
  std::optional<ThermalCompensationMachine> VerticalMachineComp, HorizontalMachineComp;
  std::map<int, double> HSimulationResults, VSimulationResults;  // by foot
  // Of the soft foot values, when the detectors were mounted elsewhere since: between the detectors, and from one of
  // them to the first foot. Else NaN.
  double SoftfootSM = NAN, SoftfootToFoot = NAN;

  // Its soft foot values are deleted, or new.
  void ForgetOriginOfSoftfoot() { SoftfootSM = SoftfootToFoot = NAN; }
};
void DescribeXml(XmlTable<HorizontalShaftMachine>& xml);

struct SoftfootPart : DataStoragePart {};
void DescribeXml(XmlTable<SoftfootPart>& xml);

// Shaft alignment in all its modes, and the soft foot measurement within it.
struct HorizontalShaftPart : MachinePart {
  // Far more than any train has. Building the pages for thousands would freeze the window.
  static constexpr std::size_t MaxMachines = 100;

  // A row of machines with couplings between them.
  static std::shared_ptr<HorizontalShaftPart> CreateNew(int machineCount);
  void RemoveMeasuredData(AttachmentMap& attachments) override;
  // Throws std::invalid_argument for a part that the program cannot work on.
  void Validate() const;
  // Those that have measured soft foot.
  std::set<int> SoftfootDetectors() const;

  std::optional<Orvo::SoftfootPart> SoftfootPart;
  bool ViewIsMirrored = false;
  bool ShowGap = false;
  bool ThermalCompensationEnabled = false;
  bool IsAdjusted = false;
  std::vector<std::shared_ptr<IHorizontalShaftMeasurement>> Measurements;
  bool IsShimmed = false;
  bool ShowSDistancesUserSetting = false;
  std::vector<HorizontalShaftMachine> Machines;  // from the stationary one on
  std::vector<ShaftCoupling> Couplings;          // each between the machine of its index and the next
  bool SuppressLiveAnyAngleWarning = false;
  ResultViewTypes ResultViewType = ResultViewTypes::Graph;
  float InclinometerZeroingValue = 0;
  std::optional<int> CurrentCoupling;  // at which the user works; early versions did not store it

  // The form of early versions: two machines and one coupling, and the result page's table. The program that opens such
  // a part moves them into the lists.
  std::optional<ShaftCoupling> Coupling;
  std::optional<HorizontalShaftMachine> M, S;
  bool ShowResultTable = false;
};
void DescribeXml(XmlTable<HorizontalShaftPart>& xml);

}  // namespace Kavrel::Orvo
