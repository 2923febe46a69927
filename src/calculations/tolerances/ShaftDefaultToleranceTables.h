#pragma once

#include <vector>

#include "calculations/tolerances/ShaftCouplingToleranceTable.h"

// The built-in tolerance tables. Measurement files name them.
namespace Kavrel::Orvo::ShaftDefaultToleranceTables {

inline QString const StandardName = QStringLiteral("Kavrel");
inline QString const AnsiName = QStringLiteral("ANSI/ASA S2.75-2017");

// After the maker and after the published standard: short flexible couplings, then spacer shafts; last the maker's for
// detached cardan shafts. Made once.
std::vector<std::shared_ptr<ShaftCouplingToleranceTable const>> const& All();

}  // namespace Kavrel::Orvo::ShaftDefaultToleranceTables
