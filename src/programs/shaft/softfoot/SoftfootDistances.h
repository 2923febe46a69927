#pragma once

#include "programs/shaft/model/ShaftDataModel.h"

// The soft foot values of the machines beside a coupling, when the detectors are mounted elsewhere.
namespace Kavrel::Orvo::Shaft {

// Any foot of that machine was measured.
bool HasSoftfoot(ShaftDataModel const& model, int machine);
// Some were measured at that coupling, and are calculated with its present distances.
bool HasSoftfootWithoutDistances(ShaftDataModel const& model, int coupling);
// These keep the distances that the detectors had.
void KeepSoftfootDistances(ShaftDataModel& model, int coupling, ShaftDataModel::UnitDistances const& before);

}  // namespace Kavrel::Orvo::Shaft
