#pragma once

#include "devices/services/devices/LaserSettingsService.h"
#include "gui/controls/devices/ContextMenuItemVM.h"
#include "gui/dialogs/popups/PopupStack.h"

namespace Kavrel::Orvo {

// What live views of units work with.
struct LiveDeviceServices {
  UnitAndResolutionHandler& Units;
  PopupStack& Popups;
  LaserSettingsService* LaserSettings = nullptr;  // only programs whose places take lasers have them

  Lexicon const& Texts() const { return Popups.Texts; }
};

// One value under a live picture. An icon in the name stands in tags, as in "<icon>Icon.Angle.WithMargin</icon>X".
class ValueItem : public NotifyPropertyChangedBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("View models come from C++")
  Q_PROPERTY(QString Path MEMBER Path CONSTANT)
  NOTIFIED(QString, Name)
  NOTIFIED(QString, Value)
  NOTIFIED(QString, Unit)

 public:
  explicit ValueItem(QString path) : Path(std::move(path)) {}

  QString const Path;
};

// Base of the live pictures of one unit. It keeps no values of its own: properties ask the unit, whose updates only
// tell the view to look again. Initialize starts it, OnExit ends it for good.
class LiveDeviceVM : public ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("View models come from C++")
  Q_PROPERTY(bool IsOnline READ IsOnline NOTIFY Updated)
  Q_PROPERTY(bool BatteryWarningVisible READ BatteryWarningVisible NOTIFY Updated)
  // A laser lies neither flat nor upright.
  Q_PROPERTY(bool TiltOutOfRange READ TiltOutOfRange NOTIFY Updated)
  // The key of what the user must know first; empty when the values can be trusted.
  Q_PROPERTY(QString Notice READ Notice NOTIFY Updated)
  // A tap on the picture runs ExecuteAction.
  Q_PROPERTY(bool HasAction READ HasAction NOTIFY Updated)

 public:
  // The values are those of the place that shows the unit; `paths` names the ones that this view fills.
  LiveDeviceVM(IDevice* device, ObjectListModel<ValueItem>& valueItems, LiveDeviceServices const& services,
               QStringList paths);

  void Initialize();
  void OnExit() override;

  bool IsOnline() const { return m_Device && m_Device->IsOnline(); }
  bool BatteryWarningVisible() const;
  bool TiltOutOfRange() const;
  // Unknown without a unit that can tell.
  Orvo::DeviceDirection DeviceDirection() const;

  virtual QString Notice() const;
  virtual bool HasAction() const { return false; }
  virtual void ExecuteAction();
  // For the menu of the place that shows the unit.
  virtual std::vector<std::unique_ptr<ContextMenuItemVM>> CreateContextMenuItems() { return {}; }

  Q_SIGNAL void Updated();

 protected:
  // Writes all values under the picture.
  virtual void UpdateValueItems() {}
  // The unit has measured; the values may still be the same.
  virtual void OnDataUpdated() { Refresh(); }
  void Refresh();

  void ShowValue(int line, QString const& name, double value, Quantity quantity, Classification classification);

  // Null until the unit has told what it can do.
  template <class Kind>
  Kind* Function() const {
    return m_Device && m_Device->IsConfigured() ? m_Device->Function<Kind>() : nullptr;
  }

  IDevice* m_Device;
  LiveDeviceServices const m_Services;

 private:
  ObjectListModel<ValueItem>& m_ValueItems;
  QStringList const m_Paths;
  std::vector<Subscription> m_Events;
};

// For an empty place, and for units that have no live picture.
class NoDeviceSelectedVM : public LiveDeviceVM {
  Q_OBJECT
  Q_CLASSINFO("View", "Orvo/Controls/NoDeviceSelected.qml")
  QML_ELEMENT
  QML_UNCREATABLE("View models come from C++")

 public:
  NoDeviceSelectedVM(IDevice*, ObjectListModel<ValueItem>& valueItems, LiveDeviceServices const& services)
      : LiveDeviceVM(nullptr, valueItems, services, {}) {}
};

}  // namespace Kavrel::Orvo
