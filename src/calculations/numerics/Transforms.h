#pragma once

#include <numbers>

namespace Kavrel::Orvo::Transforms {

// Logarithmic for large magnitudes, nearly linear around 0, with the sign of the value.
double SemiLog(double value, double logBase = std::numbers::e);

// The next larger magnitude of the series 1, 2, 5, 10, … from 0.0001 on, with the sign of the value.
double RoundToSemiLog(double value);

}  // namespace Kavrel::Orvo::Transforms
