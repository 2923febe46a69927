/*
 * Turns the LowerResolutionEnforced event of the settings into an alert with the old and the new
 * resolution. Start keeps the subscription in m_Lowered until Stop resets it, and each event runs
 * Show.
 */
#include "gui/dialogs/global/ResolutionLoweredDialogNotifier.h"

#include "gui/dialogs/popups/DialogBuilder.h"
#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {

void ResolutionLoweredDialogNotifier::Start() {
  m_Lowered = m_Settings.LowerResolutionEnforced.Subscribe([this](PredefinedResolutions before) { Show(before); });
}

void ResolutionLoweredDialogNotifier::Show(PredefinedResolutions before) {
  auto const unit = m_Units.GetDefaultUnit(Quantity::Length, Classification::Small);
  auto const text = [&unit](double resolution) { return Format(u"{0} {1}", resolution, unit.ShortName()); };
  // The event brings only the former setting, so the old step is derived from it, in the same unit
  // as the present one to keep the two comparable.
  double const old = GetDefaultUserResolution(before, unit, Classification::Small).MinimumResolution;
  double const now = m_Units.GetMinimumResolution(Quantity::Length, Classification::Small);
  AlertDialogBuilder(m_Popups)
      .Title(m_Popups.Texts["LowerResolutionEnforcedDialog_Title"])
      .Message(Format(m_Popups.Texts["LowerResolutionEnforcedDialog_Body"], text(old), text(now)))
      .Show();
}

}  // namespace Kavrel::Orvo
