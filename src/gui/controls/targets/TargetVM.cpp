#include "gui/controls/targets/TargetVM.h"

#include "devices/services/detectors/PsdDetectorModel.h"
#include "foundation/texts/Lexicon.h"

namespace Kavrel::Orvo {

void TargetVM::SetSlot(DeviceSlot* slot) {
  if (slot == m_Slot) return;
  m_Slot = slot;
  m_SelectedChanged = slot ? slot->SubscribePropertyChanged("Selected", [this] { FollowSelected(); }) : Subscription();
  FollowSelected();
}

void TargetVM::SetOffsetProvider(ITargetOffsetProvider* provider) {
  m_OffsetProvider = provider;
  m_OffsetChanged = provider ? provider->OffsetChanged.Subscribe([this] { OnCurrentValueChanged(); }) : Subscription();
  OnCurrentValueChanged();
}

void TargetVM::TearDown() {
  SetSlot(nullptr);
  SetOffsetProvider(nullptr);
}

void TargetVM::FollowSelected() {
  m_Model = m_Slot ? dynamic_cast<Detector*>(m_Slot->Selected()) : nullptr;
  m_PropertiesUpdated =
      m_Model ? m_Model->PropertiesUpdated.Subscribe([this] { OnCurrentValueChanged(); }) : Subscription();
  OnCurrentValueChanged();
  OnModelChanged();
  NotifyPropertyChanged("SerialNumber");
}

QString TargetVM::SerialNumber() const {
  if (!m_Model) return {};
  if (m_Model->IsDemo()) return Texts["DemoTarget_Serial"];
  return m_Model->IsTest() ? "TEST" : QString::number(m_Model->SerialNumber());
}

bool TargetVM::DualAxisWithoutX() const {
  return m_Model && m_Model->LaserType() != Orvo::LaserType::PointDualAxis &&
         m_Model->MountedLaserType() == Orvo::LaserType::PointDualAxis;
}

PsdDetectorModel* TargetVM::PsdModel() const { return dynamic_cast<PsdDetectorModel*>(m_Model.get()); }

double TargetVM::Offset(std::int32_t serialNumber, QString const& property) const {
  return m_OffsetProvider ? m_OffsetProvider->GetOffset(serialNumber, property) : 0;
}

}  // namespace Kavrel::Orvo
