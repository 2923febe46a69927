/*
 * Converts tolerance tables to and from the flat form that is written as XML. The constructor
 * copies a table's rows and properties, DescribeXml maps them to XML names, and ToModel builds a
 * table again by adding the rows one by one. Colours are not carried along.
 */
#include "calculations/tolerances/ShaftTolerancesSO.h"

namespace Kavrel::Orvo {

// A null table leaves the defaults in place, so that only Enabled is set.
ShaftTolerancesSO::ShaftTolerancesSO(ShaftCouplingToleranceTable const* table, bool enabled) : Enabled(enabled) {
  if (!table) return;
  // The speed keys are dropped; ToModel adds the rows without them.
  for (auto const& [speed, row] : table->ToleranceList()) Tolerances.push_back(row);
  TableName = table->Name;
  UnitSystem = table->UnitSystem;
  CouplingType = table->CouplingType;
  IsStandardTable = table->IsStandardTable;
  ToleranceGradingLanguageKeys = table->ToleranceGradingLanguageKeys;
}

std::shared_ptr<ShaftCouplingToleranceTable const> ShaftTolerancesSO::ToModel() const {
  auto const table = std::make_shared<ShaftCouplingToleranceTable>(TableName, UnitSystem, CouplingType, IsStandardTable,
                                                                   ToleranceGradingLanguageKeys);
  // Add checks each row, so a bad one ends the conversion with an exception and no partly filled
  // table gets out.
  for (OffsetAngleTolerance const& row : Tolerances) table->Add(row);
  return table;
}

void DescribeXml(XmlTable<ShaftTolerancesSO>& xml) {
  xml.Items("Tolerance", &ShaftTolerancesSO::Tolerances);
  xml.Attribute("TableName", &ShaftTolerancesSO::TableName);
  xml.Attribute("UnitSystem", &ShaftTolerancesSO::UnitSystem);
  xml.Attribute("Enabled", &ShaftTolerancesSO::Enabled);
  xml.Attribute("CouplingType", &ShaftTolerancesSO::CouplingType).Optional();
  xml.Attribute("IsStandardTable", &ShaftTolerancesSO::IsStandardTable).Optional();
  xml.List("ToleranceGradingLanguageKeys", &ShaftTolerancesSO::ToleranceGradingLanguageKeys, "String").Optional();
}

}  // namespace Kavrel::Orvo
