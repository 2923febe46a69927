#include "devices/services/functions/Psd.h"

namespace Kavrel::Orvo {

Psd::Psd(IInternalDevice* owner, PsdMeta const& meta) : FunctionOf(owner), m_Meta(meta) {
  UpdateConfiguration({});
  SetOffsets(0, 0);
}

void Psd::SetOffsets(double x, double y) {
  std::vector<PropertyUpdate> updates;
  for (auto const& [axis, offset] : {std::pair(&X, x), std::pair(&Y, y)}) {
    if (!std::isnan(offset)) updates.push_back({axis->PropertyId(), {{Action::ZeroOffset, offset}}});
  }
  UpdateControl(updates);
}

}  // namespace Kavrel::Orvo
