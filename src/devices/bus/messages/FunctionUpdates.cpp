#include "devices/bus/messages/FunctionUpdates.h"

namespace Kavrel::Orvo {

void FunctionPropertyUpdate::Update(FunctionPropertyUpdate const& newer) {
  if (newer.FunctionIdentifier != FunctionIdentifier) return;
  for (auto const& update : newer.Properties) {
    auto const known = std::ranges::find(Properties, update.PropertyId, &PropertyUpdate::PropertyId);
    if (known == Properties.end()) {
      Properties.push_back(update);
      continue;
    }
    for (auto const& [id, value] : update.Parameters) known->Parameters.Set(id, value);
  }
}

}  // namespace Kavrel::Orvo
