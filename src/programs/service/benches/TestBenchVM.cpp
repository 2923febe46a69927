#include "programs/service/benches/TestBenchVM.h"

#include "configuration/SettingsManager.h"
#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/detectors/DeviceModel.h"
#include "devices/services/devices/DeviceManager.h"
#include "foundation/texts/Lexicon.h"
#include "gui/controls/devices/DeviceListWidgetVM.h"
#include "gui/dialogs/Dialogs.h"
#include "platform/Clock.h"
#include "programs/service/ServiceSlots.h"

namespace Kavrel::Orvo::Service {

void ItemVM::OnEnter() {
  WhileShown(m_Slot.DeviceSelected, [this](DeviceSlot&, IDevice*) { OnDeviceSelected(); });
  WhileShown(m_Slot.DeviceStateChanged, [this](DeviceSlot&, IDevice&) { ShowState(); });
  OnDeviceSelected();
}

void ItemVM::OnExit() {
  ViewModelBase::OnExit();
  m_Values.Reset();
}

void ItemVM::OnDeviceSelected() {
  m_Values.Reset();
  ClearValues();
  ShowState();
  auto* const detector = dynamic_cast<Detector*>(m_Slot.Selected());
  if (!detector) return;
  auto const update = [this, detector](auto&&...) { OnValues(*detector); };
  // Lasers and levels report through their functions, not by named properties.
  m_Values = dynamic_cast<DeviceModel*>(detector) ? detector->DataUpdated.Subscribe(update)
                                                  : detector->PropertiesUpdated.Subscribe(update);
}

void ItemVM::ClearValues() {
  m_Ticks.clear();
  for (auto const set : {&ItemVM::SetX, &ItemVM::SetY, &ItemVM::SetPercentage, &ItemVM::SetRate}) (this->*set)(NoValue);
}

void ItemVM::ShowState() {
  IDevice const* const device = m_Slot.Selected();
  QString const unassigned = m_Services.Lexicon["Service_Unassigned"];
  SetSerial(device ? QString::number(device->SerialNumber()) : unassigned);
  SetState(device ? m_Services.Lexicon["Service_State_" + EnumName(device->State())] : unassigned);
  if (device && device->State() != DetectorState::Connected) ClearValues();
}

void ItemVM::OnValues(Detector const& detector) {
  constexpr std::size_t MaxTicks = 20;
  if (detector.State() != DetectorState::Connected) return;
  m_Ticks.push_back(m_Services.Time.Seconds());
  if (m_Ticks.size() > MaxTicks) m_Ticks.pop_front();
  if (m_Ticks.size() > 2) SetRate(static_cast<double>(m_Ticks.size() - 1) / (m_Ticks.back() - m_Ticks.front()));

  auto const number = [&detector](QString const& name) {
    auto const* const value = detector.GetProperties().Get(name);
    return value && value->Type() == PropertyValueType::Double ? value->UnboxDouble() : NoValue;
  };
  SetX(number(Property::Psd0X));
  SetY(number(Property::Psd0Y));
  SetPercentage(detector.BatteryPercentage());
}

void TestBenchVM::OnEnter() {
  DeviceManager& manager = Services.DeviceManager;
  WhileShown(manager.ConfigurationChanged, [this] { MakeRows(); });
  WhileShown(manager.NewDevicesDiscovered, [this](DeviceSlot&, auto const&) { OfferAvailableDevices(); });
  std::vector<DeviceSpecification> specifications;
  for (int i = 0; i < SlotCount; ++i)
    specifications.push_back(ServiceSlots::ForBench(QString::number(i), Services.IsTestDevicesEnabled));
  manager.Configure(DevicePriority::None, std::move(specifications));
}

void TestBenchVM::OnExit() {
  ServicePage::OnExit();
  ClearRows();
  Services.DeviceManager.ExtraAutoAssign.clear();
}

void TestBenchVM::MakeRows() {
  ClearRows();
  for (auto const& slot : Services.DeviceManager.Slots())
    Items.Add(std::make_unique<ItemVM>(Services, *slot)).OnEnter();
}

void TestBenchVM::ClearRows() {
  for (auto const& item : Items) item->OnExit();
  Items.Clear();
}

bool TestBenchVM::AutoAssign() const { return Services.DeviceManager.AutoAssign(); }

void TestBenchVM::SetAutoAssign(bool value) {
  OfferAvailableDevices();
  Services.DeviceManager.SetAutoAssign(value);
  NotifyPropertyChanged("AutoAssign");
}

// The device manager assigns only the devices that it was given.
void TestBenchVM::OfferAvailableDevices() {
  DeviceManager& manager = Services.DeviceManager;
  manager.ExtraAutoAssign.clear();
  for (IDevice const* const device : manager.Slots().front()->AvailableDevices()) {
    if (!device->IsDemo() || Services.Settings.UseDemoUnits())
      manager.ExtraAutoAssign.push_back(device->SerialNumber());
  }
}

void TestBenchVM::SelectDetector(int index) {
  ShowDeviceListsInWindow(Services.Dialogs.Popups, Services.DeviceManager,
                          {Services.DeviceManager.Slots().at(index).get()});
}

}  // namespace Kavrel::Orvo::Service
