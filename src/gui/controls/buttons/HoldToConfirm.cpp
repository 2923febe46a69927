#include "gui/controls/buttons/HoldToConfirm.h"

#include <cmath>

namespace Kavrel::Orvo {

HoldToConfirm::HoldToConfirm(QObject* parent) : QObject(parent) {
  m_Timer.setInterval(1000 / StepsPerSecond);
  connect(&m_Timer, &QTimer::timeout, this, &HoldToConfirm::Step);
}

void HoldToConfirm::SetProgressSegments(double segments) {
  m_ProgressSegments = std::clamp(segments, 5.0, 100.0);
  Q_EMIT Changed();
}

double HoldToConfirm::SegmentedProgress() const {
  double const segment = 100 / m_ProgressSegments;
  return std::floor(m_Progress / segment) * segment;
}

void HoldToConfirm::Release() {
  m_Timer.stop();
  m_Progress = 0;
  Q_EMIT Changed();
}

void HoldToConfirm::Step() {
  if (m_Progress >= 100) return;
  // The last step may miss the whole by a rounding error.
  m_Progress += 100 / (m_HoldTime * StepsPerSecond);
  if (m_Progress > 100 - 1e-6) m_Progress = 100;
  Q_EMIT Changed();
  if (m_Progress == 100) Q_EMIT confirmed();
}

}  // namespace Kavrel::Orvo
