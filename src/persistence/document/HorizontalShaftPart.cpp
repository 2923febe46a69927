#include "persistence/document/HorizontalShaftPart.h"

#include "persistence/document/TrainItemTypes.h"

namespace Kavrel::Orvo {
namespace {

// Far more than the program offers.
int constexpr MaxFeetOrBolts = 100;

void RequireOfShaftPart(bool condition, char const* what) {
  if (!condition) throw std::invalid_argument(std::string("Damaged shaft alignment: ") + what);
}

void ValidateShaftMachine(HorizontalShaftMachine const& machine) {
  RequireOfShaftPart(machine.NumberofFeetPair >= 0 && machine.NumberofFeetPair <= MaxFeetOrBolts, "number of feet");
  RequireOfShaftPart(machine.Bolts >= 0 && machine.Bolts <= MaxFeetOrBolts, "number of bolts");
}

void ValidateShaftCoupling(ShaftCoupling const& coupling) {
  TrainItemType const type = coupling.CouplingType;
  RequireOfShaftPart(type == TrainItemType::NoMachine || TrainItemTypes::IsCouplingType(type), "coupling type");
}

void ValidateShaftRecord(ShaftMeasurementData const& record, std::ptrdiff_t couplingCount) {
  RequireOfShaftPart(record.CouplingIndex >= 0 && record.CouplingIndex < couplingCount, "coupling of a measurement");
  RequireOfShaftPart(EnumFromName<MeasurementMethod>(EnumName(record.Method)).has_value(), "measuring method");
  RequireOfShaftPart(record.Method != MeasurementMethod::NineTwelveThree || record.MeasurementData.size() <= 3,
                     "more than three 9-12-3 values");
  // The program writes and deletes this file.
  QString const& file = record.DataStorage;
  RequireOfShaftPart(file.isEmpty() || (file.endsWith(".csv") && !file.contains("..")), "name of a data file");
}

}  // namespace

void HorizontalShaftPart::Validate() const {
  bool const isEarlyForm = S && M && Coupling;
  auto const machines = isEarlyForm ? std::vector{*S, *M} : Machines;
  auto const couplings = isEarlyForm ? std::vector{*Coupling} : Couplings;
  RequireOfShaftPart(machines.size() >= 2 && machines.size() <= MaxMachines && couplings.size() == machines.size() - 1,
                     "number of machines");
  std::ranges::for_each(machines, ValidateShaftMachine);
  std::ranges::for_each(couplings, ValidateShaftCoupling);
  for (auto const& series : Measurements) {
    auto const* const measurement = dynamic_cast<ShaftMeasurement const*>(series.get());
    if (!measurement) continue;
    for (auto const& record : measurement->MeasurementData) ValidateShaftRecord(record, std::ssize(couplings));
  }
}

std::shared_ptr<HorizontalShaftPart> HorizontalShaftPart::CreateNew(int machineCount) {
  auto part = std::make_shared<HorizontalShaftPart>();
  part->SoftfootPart.emplace();
  part->Machines.resize(static_cast<std::size_t>(machineCount));
  part->Couplings.resize(static_cast<std::size_t>(std::max(0, machineCount - 1)));
  part->ResultViewType = ResultViewTypes::Machine;
  if (machineCount == 2 || machineCount == 3) part->Machines.front().LockedFeet = {0, 1};
  return part;
}

std::set<int> HorizontalShaftPart::SoftfootDetectors() const {
  std::set<int> serials;
  if (!SoftfootPart) return serials;
  for (DetectorInfo const& detector : SoftfootPart->Detectors) serials.insert(detector.SerialNumber);
  return serials;
}

void HorizontalShaftPart::RemoveMeasuredData(AttachmentMap& attachments) {
  for (auto const& series : Measurements) {
    auto* const measurement = dynamic_cast<ShaftMeasurement*>(series.get());
    if (!measurement) continue;
    for (ShaftMeasurementData const& data : measurement->MeasurementData) attachments.erase(data.DataStorage);
    measurement->MeasurementData.clear();
  }
  for (HorizontalShaftMachine& machine : Machines) {
    machine.HSimulationResults.clear();
    machine.VSimulationResults.clear();
    machine.ForgetOriginOfSoftfoot();
  }
  for (ShaftCoupling& coupling : Couplings) {
    coupling.IsMoved = coupling.IsFromMCalculated = coupling.IsToSCalculated = coupling.FollowOtherSC = false;
  }
  std::erase_if(attachments, [](auto const& file) { return file.first.startsWith("/softfoot/"); });
  if (SoftfootPart) SoftfootPart.emplace();  // the detectors that measured
  InclinometerZeroingValue = 0;
  IsAdjusted = IsShimmed = SuppressLiveAnyAngleWarning = false;
  CurrentCoupling.reset();
}

void DescribeXml(XmlTable<ThermalCompensationOffsetAngle>& xml) {
  xml.Attribute("Offset", &ThermalCompensationOffsetAngle::Offset);
  xml.Attribute("Angle", &ThermalCompensationOffsetAngle::Angle);
}

void DescribeXml(XmlTable<ThermalCompensationMachine>& xml) {
  xml.Attribute("First", &ThermalCompensationMachine::First);
  xml.Attribute("Last", &ThermalCompensationMachine::Last);
}

void DescribeXml(XmlTable<ShaftCoupling>& xml) {
  using Coupling = ShaftCoupling;
  xml.Attribute("RPM", &Coupling::RPM);
  xml.Attribute("Diameter", &Coupling::Diameter);
  xml.Attribute("SM", &Coupling::SM);
  xml.Attribute("SC", &Coupling::SC);
  xml.Attribute("CouplingType", &Coupling::CouplingType).Optional();
  xml.Attribute("AB", &Coupling::AB).Optional();
  xml.Attribute("OtherSC", &Coupling::OtherSC).Optional();
  xml.Attribute("OtherAB", &Coupling::OtherAB).Optional();
  xml.Element("ToleranceTable", &Coupling::ToleranceTable).Optional();
  xml.Element("SHorizontalCompensation", &Coupling::SHorizontalCompensation).Optional();
  xml.Element("MHorizontalCompensation", &Coupling::MHorizontalCompensation).Optional();
  xml.Element("SVerticalCompensation", &Coupling::SVerticalCompensation).Optional();
  xml.Element("MVerticalCompensation", &Coupling::MVerticalCompensation).Optional();
  xml.Attribute("IsMoved", &Coupling::IsMoved).Optional();
  xml.Attribute("IsFromMCalculated", &Coupling::IsFromMCalculated).Optional();
  xml.Attribute("IsToSCalculated", &Coupling::IsToSCalculated).Optional();
  xml.Attribute("FollowOtherSC", &Coupling::FollowOtherSC).Optional();
}

void DescribeXml(XmlTable<HorizontalShaftMachine>& xml) {
  using Machine = HorizontalShaftMachine;
  xml.Map("Distances", &Machine::Distances, "Distance", "Index", "Value");
  xml.Attribute("Name", &Machine::Name);
  xml.Attribute("NumberofFeetPair", &Machine::NumberofFeetPair);
  xml.Element("HorizontalCompensation", &Machine::HorizontalCompensation);
  xml.Element("VerticalCompensation", &Machine::VerticalCompensation);
  xml.Attribute("FlangeDiameter", &Machine::FlangeDiameter).Optional();
  xml.List("LockedFeet", &Machine::LockedFeet, "FootIndex").Optional();
  xml.Attribute("Bolts", &Machine::Bolts).Optional();
  xml.Attribute("TypeIdentifier2", &Machine::TypeIdentifier).Optional();
  xml.Attribute("IsFlipped", &Machine::IsFlipped).Optional();
  xml.Element("VerticalMachineComp", &Machine::VerticalMachineComp).Optional();
  xml.Element("HorizontalMachineComp", &Machine::HorizontalMachineComp).Optional();
  auto const simulation = [&xml](char const* name, std::map<int, double> Machine::*results, char const* pair) {
    xml.Map(name, results, pair, "FootIndex", "SimulationValue").Optional();
  };
  simulation("HSimulationResults", &Machine::HSimulationResults, "HorizontalSimulationResults");
  simulation("VSimulationResults", &Machine::VSimulationResults, "VerticalSimulationResults");
  xml.Attribute("SoftfootSM", &Machine::SoftfootSM).Optional();
  xml.Attribute("SoftfootToFoot", &Machine::SoftfootToFoot).Optional();
}

void DescribeXml(XmlTable<SoftfootPart>& xml) {
  xml.List("Detectors", &SoftfootPart::Detectors, "DetectorInfo");
  xml.Attribute("DataStorage", &SoftfootPart::DataStorage);
}

void DescribeXml(XmlTable<HorizontalShaftPart>& xml) {
  using Part = HorizontalShaftPart;
  xml.Element("SoftfootPart", &Part::SoftfootPart);
  xml.Attribute("ViewIsMirrored", &Part::ViewIsMirrored);
  xml.Element("ShowResultTable", &Part::ShowResultTable).Optional();
  xml.Attribute("ShowGap", &Part::ShowGap).Optional();
  xml.Attribute("ThermalCompensationEnabled", &Part::ThermalCompensationEnabled);
  xml.Attribute("IsAdjusted", &Part::IsAdjusted);
  xml.Element("Coupling", &Part::Coupling);
  xml.Element("M", &Part::M);
  xml.Element("S", &Part::S);
  xml.List("Measurements", &Part::Measurements, "IHorizontalShaftMeasurement").Optional();  // missing in early files
  xml.Attribute("IsShimmed", &Part::IsShimmed).Optional();
  xml.Attribute("ShowSDistancesUserSetting", &Part::ShowSDistancesUserSetting).Optional();
  xml.List("Machines", &Part::Machines, "HorizontalShaftMachine").Optional();
  xml.List("Couplings", &Part::Couplings, "ShaftCoupling").Optional();
  xml.Attribute("SuppressLiveAnyAngleWarning", &Part::SuppressLiveAnyAngleWarning).Optional();
  xml.Attribute("ResultViewType", &Part::ResultViewType).Optional();
  xml.Attribute("InclinometerZeroingValue", &Part::InclinometerZeroingValue).Optional();
  xml.Attribute("CurrentCoupling", &Part::CurrentCoupling).Optional();
}

}  // namespace Kavrel::Orvo
