#pragma once

#include <optional>

#include "devices/bus/messages/PropertyMap.h"
#include "devices/bus/vexa/VexaMessageFactory.h"

namespace Kavrel::Orvo::Vexa {

// A device's answer, decoded into properties.
struct VexaResponse {
  std::int32_t Serial;
  VexaMessageType MessageType;
  std::uint16_t Flags;  // of C1C2
  PropertyCollection Properties;

  // Empty for an unsupported type. Older firmware sends less: what is missing at the end of a payload reads as 0, or as
  // no value.
  static std::optional<VexaResponse> Decode(SRecord const& record);
};

}  // namespace Kavrel::Orvo::Vexa
