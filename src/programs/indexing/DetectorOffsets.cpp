#include "programs/indexing/DetectorOffsets.h"

#include "devices/services/devices/DeviceSlot.h"
#include "devices/services/devices/Readiness.h"
#include "devices/services/functions/Psd.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo::Indexing {

Psd* DetectorOffsets::ConfiguredPsd() const {
  IDevice const* const detector = m_Slot.Selected();
  return detector && detector->IsConfigured() ? detector->Function<Psd>() : nullptr;
}

bool DetectorOffsets::DetectorHasValues() const {
  Psd const* const psd = ConfiguredPsd();
  return psd && ReadinessToGoOn(m_Slot.Selected()) == Readiness::Ready && !std::isnan(psd->X.Value().View) &&
         !std::isnan(psd->Y.Value().View);
}

QPointF DetectorOffsets::CurrentDetectorValues() const {
  Psd const* const psd = ConfiguredPsd();
  return psd ? QPointF(psd->X.ValueWithoutOffset().View, psd->Y.ValueWithoutOffset().View) : QPointF();
}

void DetectorOffsets::Zero() {
  Log::Debug(MODULE, u"Zeroing offset on detector");
  Push(-CurrentDetectorValues());
}

void DetectorOffsets::HalveOffset() {
  Log::Debug(MODULE, u"Halving offset on detector");
  Push((m_CurrentOffset - CurrentDetectorValues()) / 2);
}

void DetectorOffsets::Push(QPointF offset) {
  m_PreviousOffsets.push_back(std::exchange(m_CurrentOffset, offset));
  Apply();
}

void DetectorOffsets::PopOffset() {
  Log::Debug(MODULE, u"Popping offset on detector to previous offset");
  m_CurrentOffset = m_PreviousOffsets.empty() ? QPointF() : m_PreviousOffsets.back();
  if (!m_PreviousOffsets.empty()) m_PreviousOffsets.pop_back();
  Apply();
}

void DetectorOffsets::ResetOffset() {
  Log::Debug(MODULE, u"Resetting offset on detector");
  m_CurrentOffset = {};
  m_PreviousOffsets.clear();
  Apply();
}

void DetectorOffsets::Apply() const {
  if (Psd* const psd = ConfiguredPsd()) psd->SetOffsets(m_CurrentOffset.x(), m_CurrentOffset.y());
}

}  // namespace Kavrel::Orvo::Indexing
