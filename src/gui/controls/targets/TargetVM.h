#pragma once

#include <QPointer>

#include "devices/services/detectors/Detector.h"
#include "devices/services/devices/DeviceSlot.h"
#include "gui/controls/targets/ITargetOffsetProvider.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

class Lexicon;
class PsdDetectorModel;

// Base of the view models that follow the detector in one slot.
class TargetVM : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  // Empty without a detector.
  Q_PROPERTY(QString SerialNumber READ SerialNumber NOTIFY SerialNumberChanged)

 public:
  DeviceSlot* Slot() const { return m_Slot; }
  void SetSlot(DeviceSlot* slot);
  // Null while the slot is empty.
  Detector* Model() const { return m_Model; }
  // May be null. It must outlive this object or be replaced.
  void SetOffsetProvider(ITargetOffsetProvider* provider);
  void TearDown();

  QString SerialNumber() const;
  // Of the mounted laser.
  Orvo::LaserType LaserType() const { return m_Model ? m_Model->MountedLaserType() : Orvo::LaserType::Unknown; }
  DetectorState State() const { return m_Model ? m_Model->State() : DetectorState::Offline; }
  // The detector measures one axis, although it carries a laser for two.
  bool DualAxisWithoutX() const;

  Q_SIGNAL void SerialNumberChanged();

 protected:
  explicit TargetVM(Lexicon const& lexicon) : Texts(lexicon) {}

  // The detector, its values or the offsets have changed.
  virtual void OnCurrentValueChanged() = 0;
  // The slot or its detector has changed.
  virtual void OnModelChanged() {}
  // Null also for other kinds of detectors.
  PsdDetectorModel* PsdModel() const;
  double Offset(std::int32_t serialNumber, QString const& property) const;

  Lexicon const& Texts;

 private:
  void FollowSelected();

  QPointer<DeviceSlot> m_Slot;
  QPointer<Detector> m_Model;
  ITargetOffsetProvider* m_OffsetProvider = nullptr;
  Subscription m_SelectedChanged, m_PropertiesUpdated, m_OffsetChanged;
};

}  // namespace Kavrel::Orvo
