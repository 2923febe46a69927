/*
 * Hands the submitted number to the callback as an int, at most once, and then asks to close.
 */
#include "gui/dialogs/input/GenericNumericInput.h"

#include <QScopeGuard>
#include <cmath>

namespace Kavrel::Orvo {

void GenericNumericInput::Submit(double number) {
  using Limits = std::numeric_limits<int>;
  // Emptied before the call, so that a second submit, even from within the callback, returns
  // early.
  Callback const callback = std::exchange(m_Callback, nullptr);
  if (!callback) return;
  auto const close = qScopeGuard([this] { RequestClose(); });
  // Limited before the cast, which is undefined for numbers beyond int.
  callback(std::isnan(number) ? 0 : static_cast<int>(std::clamp<double>(number, Limits::min(), Limits::max())));
}

}  // namespace Kavrel::Orvo
