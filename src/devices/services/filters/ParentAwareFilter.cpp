/*
 * Sends the switch for jump detection and the report of a jump inwards, stage by stage, to the end
 * of the chain.
 */
#include "devices/services/filters/ParentAwareFilter.h"

namespace Kavrel::Orvo {

void ParentAwareFilter::SetThresholdActive(bool value) {
  m_ThresholdActive = value;
  if (m_ParentFilter) m_ParentFilter->SetThresholdActive(value);
}

void ParentAwareFilter::OnThresholdExceeded() {
  if (m_ParentFilter) {
    m_ParentFilter->OnThresholdExceeded();
  } else {
    // The stages further out are reset by FilterStairCase, which subscribes to the event.
    ResetFilter();
    ThresholdExceeded();
  }
}

}  // namespace Kavrel::Orvo
