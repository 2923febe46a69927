#pragma once

#include <span>

// Summary values over lists of readings; NaN stands for no value. A reading that is NaN makes a result NaN, except
// for Minimum and Maximum, which leave it out.
namespace Kavrel::Orvo::Statistics {

double Average(std::span<double const> values);
// Over n - 1; 0 for a single value.
double StandardDeviation(std::span<double const> values);
double Median(std::span<double const> values);
double PeakToPeak(std::span<double const> values);
// The mean absolute deviation from the mean; needs at least one value.
double AvDev(std::span<double const> values);
// 0 for an empty list.
double RMS(std::span<double const> values);
double RMSEmptyNaN(std::span<double const> values);
// NaN for fewer than two values.
double Minimum(std::span<double const> values);
double Maximum(std::span<double const> values);

}  // namespace Kavrel::Orvo::Statistics
