#include "app/developer/DeveloperVM.h"

namespace Kavrel::Orvo {
namespace {

template <class Values>
void Fill(ObjectListModel<DeveloperValueVM>& rows, Values const& values) {
  for (auto const& value : values) rows.Add(std::make_unique<DeveloperValueVM>(value));
}

}  // namespace

DeveloperValueVM::DeveloperValueVM(SimulationValue const& value) : m_Name(value.Name) {
  if (std::isfinite(value.Min)) m_Range = QString("%1 … %2").arg(value.Min).arg(value.Max);
  std::visit(
      [this]<class T>(std::atomic<T>* field) {
        m_IsSwitch = std::is_same_v<T, bool>;
        m_Get = [field] { return static_cast<double>(field->load()); };
        m_Set = [field](double newValue) { *field = static_cast<T>(newValue); };
      },
      value.Value);
}

void DeveloperValueVM::SetValue(double value) {
  m_Set(value);
  NotifyPropertyChanged("Value");
}

DeveloperVM::DeveloperVM(IMessageProxy& proxy, DeviceManager const& devices, DemoSettings& demoSettings,
                         TestSettings* testSettings)
    : m_Panel(proxy), m_Detectors(proxy.Frames(), demoSettings), m_Queues(proxy.Frames()) {
  auto const* const unit = devices.Slots().empty() ? nullptr : devices.Slots().front()->Selected();
  if (unit) m_Panel.SetSerial(unit->SerialNumber());
  Fill(m_DemoValues, demoSettings.Values());
  if (testSettings) Fill(m_TestValues, testSettings->Values());
}

}  // namespace Kavrel::Orvo
