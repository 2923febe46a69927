#include "devices/services/functions/Psd.h"

namespace Kavrel::Orvo {

Psd::Psd(IInternalDevice* owner, PsdMeta const& meta) : FunctionOf(owner), m_Meta(meta) {
  UpdateConfiguration({});
  SetOffsets(0, 0);
}

bool Psd::HasBorderWarning() const {
  auto const isNearBorder = [this](FilteredSensorProperty const& axis, double size) {
    double const half = std::abs(size / 2);
    return std::abs(axis.ValueWithoutOffset().View) > half - half * WarningThreshold();
  };
  return isNearBorder(Y, PsdHeight()) || (PsdType() == LaserType::PointDualAxis && isNearBorder(X, PsdWidth()));
}

void Psd::SetOffsets(double x, double y) {
  std::vector<PropertyUpdate> updates;
  for (auto const& [axis, offset] : {std::pair(&X, x), std::pair(&Y, y)}) {
    if (!std::isnan(offset)) updates.push_back({axis->PropertyId(), {{Action::ZeroOffset, offset}}});
  }
  UpdateControl(updates);
}

}  // namespace Kavrel::Orvo
