#pragma once

#include <span>
#include <vector>

#include "persistence/document/DetectorValuePair.h"
#include "programs/shaft/model/quality/MeritCoupling.h"

namespace Kavrel::Orvo::Shaft {

using ValuePairs = std::span<DetectorValuePair const>;

// Rates a measurement of single points, given in measuring order. A figure is 1 or more for a good measurement and
// smaller for a worse one. Angles are in degrees.
namespace MultiPointFigureOfMerit {

// How well the points cover the turn, and how many there are.
double GetStatisticalFigureOfMerit(ValuePairs values);
double GetFigureOfMeritFromAngles(std::vector<double> angles);
// How little the detectors' temperatures drifted.
double GetTemperatureFigureOfMerit(ValuePairs values, double sm);
// The larger range of the two detectors' temperatures; NaN when neither has reported one.
double TemperatureDrift(ValuePairs values);
// Whether the shafts were turned in one direction.
double GetOrderFigureOfMerit(ValuePairs values);
// The scatter of the fit against the tolerances.
double GetReliabilityFigureOfMerit(ValuePairs values, MeritCoupling const& coupling);
// The four figures together, with any further ones of the method.
double GetTotalFigureOfMerit(ValuePairs values, MeritCoupling const& coupling, std::vector<double> furtherFigures = {});

// How evenly a next point would split the turn, from 0 to 1. The new angle is a negated inclination.
double GetNextPointQuality(ValuePairs pairs, double newAngle);
double GetNextPointQuality(ValuePairs pairs, DetectorValuePair const& livePair);

}  // namespace MultiPointFigureOfMerit
}  // namespace Kavrel::Orvo::Shaft
