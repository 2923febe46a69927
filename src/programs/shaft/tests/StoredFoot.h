#pragma once

#include "devices/bus/messages/PropertyNames.h"
#include "persistence/document/HorizontalShaftPart.h"
#include "persistence/session/Session.h"
#include "programs/shaft/softfoot/SoftfootStorage.h"

namespace Kavrel::Orvo::Shaft {

// Stores one reading of a foot of the first coupling's machines, as if it was measured at that time.
inline void StoreFoot(Session& session, int foot, int run = 1, QDateTime const& time = QDateTime::currentDateTime()) {
  DataPoint point{time, {}, {}};
  for (UnitType const type : {UnitType::S, UnitType::M}) {
    DetectorInfo detector{.SerialNumber = static_cast<int>(type)};
    detector.DynamicProperties = {Property::Psd0Y};
    detector.StaticProperties.Set(Property::Type, type);
    point.Samples.push_back({detector, {{Property::Psd0Y, 0}}});
  }
  int const machine = FootModel(foot).Machine == SoftfootMachine::Right;
  SoftfootStorage storage(session, *session.GetPart<HorizontalShaftPart>(), machine);
  storage.StartRun();
  storage.Add(point);
  storage.FinishRun(FootModel(foot), run);
}

}  // namespace Kavrel::Orvo::Shaft
