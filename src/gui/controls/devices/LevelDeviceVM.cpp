#include "gui/controls/devices/LevelDeviceVM.h"

#include "devices/services/functions/FineAngle.h"
#include "gui/controls/devices/LaserSettingsDialogVM.h"

namespace Kavrel::Orvo {

void LevelAxisVM::Update(double fineAngle, double coarseAngle, double highPrecisionLimit) {
  SetFineAngle(fineAngle);
  SetCoarseAngle(coarseAngle);
  SetHighPrecisionLimit(highPrecisionLimit);
  SetInHighPrecision(std::abs(fineAngle) < highPrecisionLimit);

  double const border = highPrecisionLimit > 0 ? 0.5 : 0;
  if (InHighPrecision())
    SetBubblePosition(fineAngle / highPrecisionLimit * border);
  else if (HasValue())
    SetBubblePosition(
        std::copysign(std::lerp(border, 1, std::min(std::abs(coarseAngle) / EndOfScale, 1.0)), coarseAngle));
  else
    SetBubblePosition(0);
}

bool LevelDeviceVM::HasShakeWarning() const {
  auto const* const node = Function<Node>();
  return node && node->HasShakeWarning();
}

bool LevelDeviceVM::HasTemperatureWarning() const {
  auto const* const node = Function<Node>();
  return node && node->HasTemperatureWarning();
}

QString LevelDeviceVM::Notice() const {
  QString const notice = LiveDeviceVM::Notice();
  if (!notice.isEmpty()) return notice;
  bool const isLevel = m_Device && m_Device->Type() == UnitType::Level;
  if (HasTemperatureWarning()) return isLevel ? "LiveDevice_Notice_Temperature_Level" : "LiveDevice_Notice_Temperature";
  if (HasShakeWarning()) return isLevel ? "LiveDevice_Notice_Shake_Level" : "LiveDevice_Notice_Shake";
  return {};
}

void LevelDeviceVM::Update(LevelAxisVM& axis, SensorProperty Tilt::*fine, SensorProperty Inclinometer::*coarse) {
  auto const* const tilt = Function<Tilt>();
  auto const* const inclinometer = Function<Inclinometer>();
  axis.Update(tilt ? FineAngle(tilt->*fine) : NoValue, inclinometer ? CoarseAngle(inclinometer->*coarse) : NoValue,
              tilt ? (tilt->*fine).Max() : 0);
}

QString LevelDeviceVM::SlopeName(double angle) {
  return angle > 0 ? "<icon>Icon.Angle.SlopeVeru</icon>" : "<icon>Icon.Angle.SlopeMinus</icon>";
}

void LevelDeviceVM::ShowAngle(int line, LevelAxisVM const& axis, QString const& coarseName, QString const& label) {
  if (axis.InHighPrecision())
    ShowValue(line, SlopeName(axis.FineAngle()) + label, axis.FineAngle(), Quantity::Angle, Classification::Precision);
  else
    ShowValue(line, coarseName + label, axis.CoarseAngle(), Quantity::Angle, Classification::Degree1D);
}

void LaserLevelDeviceVM::ExecuteAction() {
  if (HasTemperatureWarning())
    Function<Node>()->AcknowledgeTemperatureWarning();
  else if (HasShakeWarning())
    Function<Node>()->AcknowledgeShakeWarning();
  else
    LevelDeviceVM::ExecuteAction();
}

std::vector<std::unique_ptr<ContextMenuItemVM>> LaserLevelDeviceVM::CreateContextMenuItems() {
  if (!m_Services.LaserSettings) return {};
  auto item = std::make_unique<ContextMenuItemVM>(
      "lasersettings", m_Services.Texts()["LiveDevice_Laser_Settings"], "Icon.Device.OrvoKem",
      [services = m_Services](IDevice& device) {
        services.Popups.Show(std::make_unique<LaserSettingsDialogVM>(device, *services.LaserSettings, services.Popups));
      },
      [](IDevice const* device) { return device && device->Type() == UnitType::Laser; });
  // The settings of an unreachable laser can't be changed.
  connect(this, &LaserLevelDeviceVM::Updated, item.get(),
          [this, item = item.get()] { item->SetIsEnabled(IsOnline()); });
  item->SetIsEnabled(IsOnline());
  std::vector<std::unique_ptr<ContextMenuItemVM>> items;
  items.push_back(std::move(item));
  return items;
}

void SpiritLevel1DVM::UpdateValueItems() {
  Update(Z, &Tilt::Z, &Inclinometer::IncXY);
  ShowAngle(0, Z, AngleName, m_IsLaser ? "Z" : "");
}

void SpiritLevel2DVM::UpdateValueItems() {
  if (TiltOutOfRange()) {
    for (LevelAxisVM* const axis : {&X, &Y}) axis->Update(NoValue, NoValue, 0);
  } else {
    Update(X, &Tilt::X, &Inclinometer::IncZX);
    Update(Y, &Tilt::Y, &Inclinometer::IncZY);
  }
  ShowAngle(0, X, AngleName, "X");
  ShowAngle(1, Y, AngleName, "Y");
}

void MachineLevel1DVM::UpdateValueItems() {
  Update(X, &Tilt::X, &Inclinometer::IncZX);
  ShowAngle(0, X, SlopeName(X.CoarseAngle()), "X");
}

}  // namespace Kavrel::Orvo
