#pragma once

#include "programs/shaft/model/quality/MultiPointFigureOfMerit.h"

// Rates an uncoupled sweep: by the multipoint figures, and by the passes that its points were picked from.
namespace Kavrel::Orvo::Shaft::UncoupledSweepFigureOfMerit {

double DataCountToPointQuality(int dataCount);
// The value is the position of the picked sample in its pass, from 0 to 1.
double RotationEvennessQuality(double value);

// NaN without values.
double SampleCountFigureOfMerit(ValuePairs values);
double RotationEvennessFigureOfMerit(ValuePairs values);
double GetTotalFigureOfMerit(ValuePairs values, MeritCoupling const& coupling);

}  // namespace Kavrel::Orvo::Shaft::UncoupledSweepFigureOfMerit
