#include "gallery/LiveSamples.h"

#include "devices/bus/catalogue/DetectorTypes.h"
#include "gui/controls/devices/DeviceListWidgetVM.h"
#include "gui/controls/devices/HighResolutionAngleSettingsVM.h"
#include "gui/controls/devices/LaserSettingsDialogVM.h"
#include "gui/controls/devices/PsdDeviceVM.h"
#include "gui/framework/look/EngineSingleton.h"

namespace Kavrel::Orvo {
namespace {

struct SlotSample {
  char const* Title;
  UnitType Type;
  LaserType Laser;
  LiveDevicePurpose Purpose = LiveDevicePurpose::General;
};
constexpr SlotSample SlotSamples[] = {
    {"A", UnitType::S, LaserType::PointDualAxis},
    {"B", UnitType::Level, LaserType::Unknown},
    {"C", UnitType::Laser, LaserType::Unknown},
    {"D", UnitType::M, LaserType::Line},
    {"E", UnitType::M, LaserType::PointSingleAxis},
    {"F", UnitType::D, LaserType::PointDualAxis, LiveDevicePurpose::BoreCenter},
    {"Laser", UnitType::Laser, LaserType::Unknown},
    {"H", UnitType::S, LaserType::PointDualAxis},  // out of sight
    {"I", UnitType::NoDevice, LaserType::Unknown},
};

void Fill(Detector& unit, SlotSample const& sample) {
  if (sample.Type == UnitType::Laser || sample.Type == UnitType::Level) {
    bool const isUpright = QString(sample.Title) == "Laser";
    LiveDevices::Answer(unit, {LiveDevices::Lying(isUpright ? DeviceDirection::Vertical : DeviceDirection::Horizontal)},
                        {{Tilt::Id, {{Tilt::Property::TiltX, 0.00052}, {Tilt::Property::TiltY, -0.0004}}},
                         {Inclinometer::Id, {{Inclinometer::Property::IncXY, -3.2}}}});
  } else if (QString(sample.Title) != "H") {
    unit.UpdateProperties({{Property::BatteryPercentage, sample.Type == UnitType::D ? 12.0 : 80.0}});
    unit.Function<Inclinometer>()->UpdateData({{Inclinometer::Property::IncXY, 47.3}});
    LiveDevices::SetPsd(unit, -5.54, 0.39);
  }
}

}  // namespace

LiveSamples::LiveSamples(PopupStack& popups) : m_Popups(popups) {
  using enum DetectorTypes;
  std::vector<DeviceSpecification> specifications;
  for (auto const& sample : SlotSamples) {
    specifications.push_back({sample.Title, {OrvoHol_M, OrvoHol_S, OrvoKem, OrvoNuv}});
  }
  m_Devices.Manager.Configure(DevicePriority::None, std::move(specifications));
  for (std::size_t i = 0; i < std::size(SlotSamples); ++i) {
    auto const& sample = SlotSamples[i];
    auto& slot = m_Slots.Add(
        std::make_unique<LiveDeviceSlotVM>(m_Devices.Slot(i), m_Devices.Services, QString(), sample.Purpose));
    slot.SetCanZoom(true);
    slot.OnEnter();
    if (sample.Type == UnitType::NoDevice) continue;
    auto& unit = m_Devices.Select(sample.Type, sample.Laser, 70001 + static_cast<int>(i), i);
    Fill(unit, sample);
    if (auto* const bore = dynamic_cast<BoreCenterDeviceVM*>(slot.DeviceVM())) {
      for (double const angle : {-120.0, -30.0, 0.0}) bore->AddRegisteredPoint(angle);
      bore->SelectPoint(-30);
    }
  }
  AddTargets();
}

void LiveSamples::AddTargets() {
  using enum LaserType;
  DeviceSpecification const s{"S", {DetectorTypes::OrvoHol_S}}, m{"M", {DetectorTypes::OrvoHol_M}};
  m_Detectors.Manager.Configure(DevicePriority::None, {s, m, s, m, s, m});
  std::array const lasers{PointDualAxis, Line, PointSingleAxis, PointDualAxis, PointDualAxis};
  for (int i = 0; i < 6; ++i) {
    auto& target = m_Targets.Add(std::make_unique<LaserTargetBaseVM>(&m_Detectors.Slot(i), nullptr, m_Detectors.Texts));
    if (i == 1) target.SetTargetAlignment(Qt::AlignRight);
    if (i == 5) continue;
    auto& detector = m_Detectors.Select(i % 2 ? UnitType::M : UnitType::S, lasers.at(i), 70001 + i, i);
    detector.UpdateProperties({{Property::IncXY, -113.9}, {Property::BatteryPercentage, i == 3 ? 25.0 : 80.0}});
    if (i != 4) LiveDevices::Measure(detector, i == 3 ? 9.7 : 0.37, 2.24);
  }
}

LiveSamples* LiveSamples::create(QQmlEngine* engine, QJSEngine*) { return Provided<LiveSamples>(engine); }

void LiveSamples::ChooseUnits() {
  m_Devices.List(80001, UnitType::S, DetectorTypes::OrvoHol_S);
  m_Devices.List(80002, UnitType::Level, DetectorTypes::OrvoNuv, LaserType::Unknown, DetectorState::Available);
  ShowDeviceListsInWindow(m_Popups, m_Devices.Manager, {&m_Devices.Slot(0), &m_Devices.Slot(1)});
}

void LiveSamples::SetLaser() {
  m_Devices.LaserSettings.ShakeWarningSettingsAccessible = true;
  m_Popups.Show(
      std::make_unique<LaserSettingsDialogVM>(*m_Devices.Slot(2).Selected(), m_Devices.LaserSettings, m_Popups));
}

void LiveSamples::SetAngles() { m_Popups.Show(std::make_unique<HighResolutionAngleSettingsVM>(m_Settings)); }

}  // namespace Kavrel::Orvo
