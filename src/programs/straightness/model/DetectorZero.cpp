#include "programs/straightness/model/DetectorZero.h"

#include "devices/services/functions/Psd.h"

namespace Kavrel::Orvo::Straightness {

void DetectorZero::Follow(IDevice const* detector) {
  m_Changed.Reset();
  auto* const psd = detector ? detector->Function<Psd>() : nullptr;
  if (!psd) return;
  auto const store = [this, psd, serialNumber = detector->SerialNumber()] {
    m_DataModel.SetZero(serialNumber, {psd->X.ZeroOffset(), psd->Y.ZeroOffset()});
  };
  QPointF const zero = m_DataModel.Zero(detector->SerialNumber()).value_or(QPointF());
  psd->SetOffsets(zero.x(), zero.y());
  store();
  m_Changed = psd->ControlUpdated.Subscribe([store](Function&, auto const&) { store(); });
}

}  // namespace Kavrel::Orvo::Straightness
