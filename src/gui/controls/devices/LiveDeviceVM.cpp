#include "gui/controls/devices/LiveDeviceVM.h"

#include "devices/services/functions/Battery.h"
#include "devices/services/functions/Operation.h"
#include "devices/services/functions/Psd.h"
#include "foundation/Log.h"
#include "foundation/units/LocalizedUnit.h"
#include "gui/controls/devices/ConnectionNotice.h"

namespace Kavrel::Orvo {

LiveDeviceVM::LiveDeviceVM(IDevice* device, ObjectListModel<ValueItem>& valueItems, LiveDeviceServices const& services,
                           QStringList paths)
    : m_Device(device), m_Services(services), m_ValueItems(valueItems), m_Paths(std::move(paths)) {}

void LiveDeviceVM::Initialize() {
  std::vector<std::unique_ptr<ValueItem>> lines;
  for (QString const& path : m_Paths) lines.push_back(std::make_unique<ValueItem>(path));
  m_ValueItems.Reset(std::move(lines));

  m_Events.push_back(m_Services.Units.UnitAndResolutionSettingsUpdated.Subscribe([this] { Refresh(); }));
  if (m_Device) {
    m_Events.push_back(m_Device->Configured.Subscribe([this](IDevice&) { Refresh(); }));
    m_Events.push_back(m_Device->StateChanged.Subscribe([this](IDevice&) { Refresh(); }));
    m_Events.push_back(m_Device->ControlUpdated.Subscribe([this](IDevice&) { Refresh(); }));
    m_Events.push_back(m_Device->DataUpdated.Subscribe([this](IDevice&, UpdatedValues const&) { OnDataUpdated(); }));
  }
  Refresh();
}

void LiveDeviceVM::OnExit() {
  ViewModelBase::OnExit();
  m_Events.clear();
  m_Device = nullptr;
}

void LiveDeviceVM::Refresh() {
  UpdateValueItems();
  Q_EMIT Updated();
}

bool LiveDeviceVM::BatteryWarningVisible() const {
  auto const* const battery = Function<Battery>();
  return battery && battery->HasLowBattery();
}

DeviceDirection LiveDeviceVM::DeviceDirection() const {
  auto const* const node = Function<Node>();
  return node ? node->Direction() : DeviceDirection::Unknown;
}

bool LiveDeviceVM::TiltOutOfRange() const {
  return Function<Node>() && m_Device->Type() == UnitType::Laser && DeviceDirection() == DeviceDirection::Unknown;
}

// Zeroed or halved. The application keeps the zero offsets of a detector, other devices report that they have some.
bool LiveDeviceVM::IsZeroed() const {
  if (auto const* const psd = Function<Psd>()) return std::hypot(psd->X.ZeroOffset(), psd->Y.ZeroOffset()) > 0;
  auto const* const operation = Function<Operation>();
  return operation && operation->Zero.Status() == ToggleStatus::Active;
}

QString LiveDeviceVM::Notice() const {
  if (!m_Device) return {};
  if (char const* const notice = ConnectionNotice(*m_Device)) return notice;
  return TiltOutOfRange() ? "LiveDevice_Notice_Tilt" : "";
}

void LiveDeviceVM::ExecuteAction() {
  Log::Error("LiveDeviceVM", u"Attempt to execute LiveDeviceAction with no Action available.");
}

void LiveDeviceVM::ShowValue(int line, QString const& name, double value, Quantity quantity,
                             Classification classification) {
  ValueItem* const item = m_ValueItems.At(line);
  if (!item) return;
  item->SetName(name);
  item->SetValue(m_Services.Units.ViewString(value, quantity, classification));
  item->SetUnit(LocalizedUnit::AsLocalizedString(m_Services.Units, m_Services.Texts(), quantity, classification));
}

}  // namespace Kavrel::Orvo
