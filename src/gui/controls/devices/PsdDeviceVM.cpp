#include "gui/controls/devices/PsdDeviceVM.h"

#include "gui/controls/targets/BorderWarning.h"

namespace Kavrel::Orvo {

QString PsdDeviceVM::Notice() const {
  QString const notice = LiveDeviceVM::Notice();
  return notice.isEmpty() && IsOffTarget() ? "LiveDevice_Notice_NoLaser" : notice;
}

void PsdDeviceVM::UpdateValueItems() { ShowPosition(0, "V", V()); }

void PsdDeviceVM::SetReference(double& reference, double value) {
  if (IsSameValue(reference, value)) return;
  reference = value;
  Refresh();
}

FilteredPsdValues PsdDeviceVM::Position(Axis axis) const {
  return GetPsd() ? (GetPsd()->*axis).Value() : PropertyConverter::GetDefaultValue<FilteredPsdValues>();
}

double PsdDeviceVM::OnDisplay(Axis axis, double flip) const {
  return GetPsd() ? (GetPsd()->*axis).ValueWithoutOffset().View * flip : NoValue;
}

double PsdDeviceVM::ZeroOnDisplay(Axis axis, double flip) const {
  return GetPsd() ? -(GetPsd()->*axis).ZeroOffset() * flip : NoValue;
}

bool PsdDeviceVM::IsOffTarget() const {
  if (!GetPsd()) return true;
  bool const needsX = GetPsd()->PsdType() == LaserType::PointDualAxis;
  return std::isnan(Position(&Psd::Y).View) || (needsX && std::isnan(Position(&Psd::X).View));
}

bool PsdDeviceVM::ShowSideBorderWarnings() const {
  return IsOffTarget() || GetPsd()->PsdType() == LaserType::PointDualAxis;
}

double PsdDeviceVM::SideWarning(double side) const {
  if (IsOffTarget() || GetPsd()->PsdType() != LaserType::PointDualAxis) return 1;
  return NearBorder(OnDisplay(&Psd::X, HFlip()), side, GetPsd()->PsdWidth(), GetPsd()->WarningThreshold());
}

double PsdDeviceVM::HeightWarning(double side) const {
  return IsOffTarget() ? 1 : NearBorder(VPsdDisplay(), side, GetPsd()->PsdHeight(), GetPsd()->WarningThreshold());
}

void Point2DVM::UpdateValueItems() {
  PsdDeviceVM::UpdateValueItems();
  ShowPosition(1, "H", H());
  m_UpdatesWithoutText = 0;
  m_WasHit = Hit();
}

// The spot follows every update. Numbers that change that often can't be read, so they follow every third; a spot that
// appears or disappears is reported at once, since a lost device sends no further update.
void Point2DVM::OnDataUpdated() {
  int const rateLimiter = m_Device->IsTest() ? 1 : 3;
  if (++m_UpdatesWithoutText >= rateLimiter || Hit() != m_WasHit) UpdateValueItems();
  Q_EMIT Updated();
}

void BoreCenterDeviceVM::UpdateValueItems() {
  PsdDeviceVM::UpdateValueItems();
  ShowValue(1, m_Services.Texts()["LiveDevice_Angle"], Incl(), Quantity::Angle, Classification::Degree1D);
}

}  // namespace Kavrel::Orvo
