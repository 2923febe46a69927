#pragma once

#include <deque>

#include "devices/services/devices/DeviceSlot.h"
#include "gui/framework/ObjectListModel.h"
#include "programs/service/ServicePage.h"

namespace Kavrel::Orvo {
class Detector;
}

namespace Kavrel::Orvo::Service {

// The row of one slot. It follows the slot from OnEnter to OnExit.
class ItemVM : public ViewModelBase {
  Q_OBJECT
  QML_NAMED_ELEMENT(TestBenchItemVM)
  QML_UNCREATABLE("View models come from C++")
  NOTIFIED_READONLY(QString, Serial)
  NOTIFIED_READONLY(QString, State)
  // The spot as the device reports it, in mm, and the charge of its battery. NaN when it reports none.
  NOTIFIED_READONLY(double, X, NoValue)
  NOTIFIED_READONLY(double, Y, NoValue)
  NOTIFIED_READONLY(double, Percentage, NoValue)
  // Updates per second, averaged over the latest ones.
  NOTIFIED_READONLY(double, Rate, NoValue)

 public:
  ItemVM(ApplicationServices const& services, DeviceSlot& slot) : m_Services(services), m_Slot(slot) {}

  void OnEnter() override;
  void OnExit() override;

 private:
  void OnDeviceSelected();
  void ClearValues();
  void ShowState();
  void OnValues(Detector const& detector);

  ApplicationServices const& m_Services;
  DeviceSlot& m_Slot;
  std::deque<double> m_Ticks;  // s
  Subscription m_Values;
};

// Runs up to ten devices side by side.
class TestBenchVM : public ServicePage {
  Q_OBJECT
  VIEW("Orvo/Service/TestBench.qml")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Items READ GetItems CONSTANT)
  // Empty slots take any device that is found.
  Q_PROPERTY(bool AutoAssign READ AutoAssign WRITE SetAutoAssign NOTIFY AutoAssignChanged)
  // The parameter is the index of the slot.
  COMMAND(SelectDetectorCommand, [this](QVariant const& index) { SelectDetector(index.toInt()); })

 public:
  static constexpr int SlotCount = 10;

  using ServicePage::ServicePage;
  void OnEnter() override;
  void OnExit() override;

  bool AutoAssign() const;
  void SetAutoAssign(bool value);

  ObjectListModel<ItemVM> Items;

  Q_SIGNAL void AutoAssignChanged();

 private:
  ObjectListModelBase* GetItems() { return &Items; }
  void SelectDetector(int index);
  void MakeRows();
  void ClearRows();
  void OfferAvailableDevices();
};

}  // namespace Kavrel::Orvo::Service
