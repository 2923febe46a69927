#pragma once

#include <QQmlEngine>

#include "gui/controls/devices/LiveDeviceSlotVM.h"
#include "gui/controls/targets/LaserTargetBaseVM.h"
#include "gui/controls/tests/LiveDevices.h"

namespace Kavrel::Orvo {

// A device of each kind in its slot, with constant values.
class LiveSamples : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Slots READ GetSlots CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Targets READ GetTargets CONSTANT)

 public:
  explicit LiveSamples(PopupStack& popups);
  static LiveSamples* create(QQmlEngine* engine, QJSEngine*);

  Q_INVOKABLE void ChooseUnits();
  Q_INVOKABLE void SetLaser();
  Q_INVOKABLE void SetAngles();

 private:
  ObjectListModelBase* GetSlots() { return &m_Slots; }
  ObjectListModelBase* GetTargets() { return &m_Targets; }
  void AddTargets();

  PopupStack& m_Popups;
  LiveDevices m_Devices, m_Detectors;
  SettingsManager m_Settings{m_Devices.Configuration, m_Devices.Units, m_Devices.Texts};
  ObjectListModel<LiveDeviceSlotVM> m_Slots;
  ObjectListModel<LaserTargetBaseVM> m_Targets;
};

}  // namespace Kavrel::Orvo
