#pragma once

#include <vector>

#include "calculations/tolerances/ShaftCouplingToleranceTable.h"

// The built-in tolerance tables. Measurement files refer to them by name.
namespace Kavrel::Orvo::ShaftDefaultToleranceTables {

inline QString const StandardName = QStringLiteral("Kavrel");
inline QString const AnsiName = QStringLiteral("ANSI/ASA S2.75-2017");

// For short flexible couplings the maker's table and that of the published standard, for spacer shafts the same two,
// and the maker's table for detached cardan shafts.
std::vector<std::shared_ptr<ShaftCouplingToleranceTable const>> const& All();

}  // namespace Kavrel::Orvo::ShaftDefaultToleranceTables
