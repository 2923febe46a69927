#include "gui/controls/devices/LiveDeviceViewModelService.h"

#include "gui/controls/devices/LevelDeviceVM.h"
#include "gui/controls/devices/PsdDeviceVM.h"

namespace Kavrel::Orvo {

void LiveDeviceViewModelService::SetSelectedDevice(IDevice* device) {
  m_SelectedDevice = device;
  m_DeviceEvents = {};
  if (device) {
    m_DeviceEvents = {device->Configured.Subscribe([this](IDevice&) { Update(); }),
                      device->ControlUpdated.Subscribe([this](IDevice&) { Update(); })};
  }
  Publish(Choose());
}

void LiveDeviceViewModelService::Update() {
  if (Maker const chosen = Choose(); chosen != m_Chosen) Publish(chosen);
}

void LiveDeviceViewModelService::Publish(Maker chosen) {
  m_Chosen = chosen;
  m_Changed(chosen(m_SelectedDevice, m_ValueItems, m_Services));
}

LiveDeviceViewModelService::Maker LiveDeviceViewModelService::Choose() const {
  if (!m_SelectedDevice) return Make<NoDeviceSelectedVM>;
  switch (m_SelectedDevice->Type()) {
    case UnitType::S:
    case UnitType::M:
    case UnitType::D:
      return ChooseForDetector();
    case UnitType::Laser: {
      auto const* const node = m_SelectedDevice->Function<Node>();
      bool const isUpright = node && node->Direction() == DeviceDirection::Vertical;
      return isUpright ? Make<SpiritLevel1DVM> : Make<SpiritLevel2DVM>;
    }
    case UnitType::Level:
      return Make<MachineLevel1DVM>;
    default:
      return Make<NoDeviceSelectedVM>;
  }
}

LiveDeviceViewModelService::Maker LiveDeviceViewModelService::ChooseForDetector() const {
  if (m_Purpose == LiveDevicePurpose::BoreCenter) return Make<BoreCenterDeviceVM>;
  if (m_Purpose == LiveDevicePurpose::Laser) return Make<SpiritLevel1DVM>;
  if (!m_SelectedDevice->IsConfigured()) return Make<NoDeviceSelectedVM>;
  auto const* const psd = m_SelectedDevice->Function<Psd>();
  switch (LaserType const type = psd ? psd->PsdType() : LaserType::Unknown) {
    case LaserType::PointSingleAxis:
      return Make<Point1DVM>;
    case LaserType::PointDualAxis:
      return Make<Point2DVM>;
    case LaserType::Line:
      return Make<LineVM>;
    default:
      throw std::logic_error("LiveDevice not implemented for PSD type " + EnumName(type).toStdString());
  }
}

}  // namespace Kavrel::Orvo
