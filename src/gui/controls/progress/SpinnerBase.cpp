#include "gui/controls/progress/SpinnerBase.h"

namespace Kavrel::Orvo {

bool SpinnerBase::CanGoUp() const {
  return !m_Source.isEmpty() && (m_Wrap || m_Source.indexOf(m_Value) < m_Source.size() - 1);
}

bool SpinnerBase::CanGoDown() const { return !m_Source.isEmpty() && (m_Wrap || m_Source.indexOf(m_Value) > 0); }

QString SpinnerBase::MaxValue() const {
  auto const longest = std::ranges::max_element(m_Source, {}, &QString::size);
  return longest == m_Source.end() ? QString() : *longest;
}

void SpinnerBase::Up() {
  if (CanGoUp()) StepTo((m_Source.indexOf(m_Value) + 1) % m_Source.size());
}

void SpinnerBase::Down() {
  if (!CanGoDown()) return;
  qsizetype const index = m_Source.indexOf(m_Value);
  StepTo(index > 0 ? index - 1 : m_Source.size() - 1);
}

void SpinnerBase::StepTo(qsizetype index) {
  if (m_Source[index] == m_Value) return;
  m_Value = m_Source[index];
  Q_EMIT Changed();
  Q_EMIT stepped(m_Value);
}

}  // namespace Kavrel::Orvo
