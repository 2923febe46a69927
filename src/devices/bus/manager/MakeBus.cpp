#include "devices/bus/dudoror/DudororBtle.h"
#include "devices/bus/manager/RawProtocol.h"
#include "devices/bus/probe/ProbeBtle.h"
#include "devices/bus/vexa/TarnBtle.h"
#include "devices/bus/vexa/VexaProtocol.h"

namespace Kavrel::Orvo {

std::unique_ptr<Bus> MakeBus(ProtocolHint protocol, BusLink const& link) {
  switch (protocol) {
    case ProtocolHint::Dudoror:
      return std::make_unique<Dudoror::DudororBtle>(link);
    case ProtocolHint::Probe:
      return std::make_unique<Probe::ProbeBtle>(link);
    case ProtocolHint::TarnVexa:
      return std::make_unique<Vexa::TarnBtle>(link);
    case ProtocolHint::Vexa:
      return std::make_unique<Vexa::VexaProtocol>(link);
    default:
      return std::make_unique<RawProtocol>(link);
  }
}

}  // namespace Kavrel::Orvo
