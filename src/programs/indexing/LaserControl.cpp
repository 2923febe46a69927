#include "programs/indexing/LaserControl.h"

#include "devices/services/devices/DeviceSlot.h"
#include "devices/services/functions/Node.h"
#include "devices/services/functions/View.h"
#include "foundation/Log.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo::Indexing {

LaserControl::LaserControl(DeviceManager& deviceManager, DeviceSlot const& laserSlot,
                           ILaserSettingsStorage& callerSettings)
    : m_LaserSlot(laserSlot),
      m_CallerSettings(callerSettings),
      m_Service(new LaserSettingsService(deviceManager, *this)) {}

LaserSettings LaserControl::GetLaserSettings() const {
  LaserSettings settings = m_CallerSettings.GetLaserSettings();
  settings.ShakeWarningEnabled = m_IsShakeWarningEnabled;
  return settings;
}

void LaserControl::SetLaserSettings(LaserSettings const& settings) {
  LaserSettings const before = GetLaserSettings();
  LaserSettings forCaller = settings;
  forCaller.ShakeWarningEnabled = m_CallerSettings.GetLaserSettings().ShakeWarningEnabled;
  m_IsShakeWarningEnabled = settings.ShakeWarningEnabled;
  m_CallerSettings.SetLaserSettings(forCaller);
  if (settings != before) LaserSettingsChanged();
}

Node* LaserControl::LaserNode() const {
  Node* const node = m_LaserSlot.Selected() ? m_LaserSlot.Selected()->Function<Node>() : nullptr;
  return node && node->IsInitialized() ? node : nullptr;
}

View* LaserControl::LaserView() const { return LaserNode() ? m_LaserSlot.Selected()->Function<View>() : nullptr; }

bool LaserControl::ShakeWarningPresent() const { return LaserNode() && LaserNode()->HasShakeWarning(); }

void LaserControl::EnableShakeWarning() {
  if (!m_Service || !LaserNode()) return;
  LaserNode()->AcknowledgeShakeWarning();  // a laser may remember how it was turned
  Log::Debug(MODULE, u"Enabling shake warning on laser");
  m_Service->SetShakeWarnings(true);
}

void LaserControl::DisableShakeWarning(bool force) {
  if (!m_Service || !LaserNode() || (!force && ShakeWarningPresent())) return;
  // Otherwise the same warning would cancel the next acquisition.
  if (ShakeWarningPresent()) LaserNode()->AcknowledgeShakeWarning();
  Log::Debug(MODULE, u"Disabling shake warning on laser");
  m_Service->SetShakeWarnings(false);
}

// A laser that is not connected gets the setting from the calling program when it comes back.
void LaserControl::Shutdown() {
  if (m_Service && LaserNode()) m_Service->SetShakeWarnings(m_CallerSettings.GetLaserSettings().ShakeWarningEnabled);
  m_Service.reset();
}

void LaserControl::SetLaserWait() {
  View* const view = LaserView();
  if (!view) return;
  DeviceView const current = view->ViewId.Value();
  auto const& valid = view->ViewId.ValidValues();
  if (std::ranges::count(valid, current) == 0) {
    QStringList names;
    for (DeviceView const one : valid) names << EnumName(one);
    Log::Warn(MODULE, u"Previous view not a valid view, valid views are: {0} ", names.join(", "));
    auto const other = std::ranges::find_if(valid, [](DeviceView one) { return one != DeviceView::LaserWait; });
    if (other != valid.end()) m_PreviousView = *other;
  } else if (current != DeviceView::LaserWait) {
    m_PreviousView = current;
  }
  Log::Debug(MODULE, u"Storing previous view as {0}", EnumName(m_PreviousView));
  Log::Debug(MODULE, u"Setting wait view on Laser");
  view->ViewId.Set(DeviceView::LaserWait);
}

void LaserControl::ResetLaserView() {
  View* const view = LaserView();
  if (!view) return;
  Log::Debug(MODULE, u"Attempting to reset view on Laser to {0}", EnumName(m_PreviousView));
  view->ViewId.Set(m_PreviousView).OnFailure([] { Log::Warn(MODULE, u"Attempt to reset view failed"); });
}

}  // namespace Kavrel::Orvo::Indexing
