#pragma once

#include "devices/services/devices/LaserSettingsService.h"
#include "gui/controls/devices/ContextMenuItemVM.h"
#include "gui/dialogs/popups/PopupStack.h"

namespace Kavrel::Orvo {

// The services that live views of devices use.
struct LiveDeviceServices {
  UnitAndResolutionHandler& Units;
  PopupStack& Popups;
  LaserSettingsService* LaserSettings = nullptr;  // only programs whose slots take lasers have them

  Lexicon const& Texts() const { return Popups.Texts; }
};

// One value under a live picture. An icon in the name is in tags, as in "<icon>Icon.Angle.WithMargin</icon>X".
class ValueItem : public NotifyPropertyChangedBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(QString Path MEMBER Path CONSTANT)
  NOTIFIED(QString, Name)
  NOTIFIED(QString, Value)
  NOTIFIED(QString, Unit)

 public:
  explicit ValueItem(QString path) : Path(std::move(path)) {}

  QString const Path;
};

// Base of the live pictures of one device. It keeps no values of its own: properties read the device, and its updates
// only notify the view. Initialize starts it; after OnExit it cannot be started again.
class LiveDeviceVM : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(bool IsOnline READ IsOnline NOTIFY Updated)
  Q_PROPERTY(bool BatteryWarningVisible READ BatteryWarningVisible NOTIFY Updated)
  // A laser is neither flat nor upright.
  Q_PROPERTY(bool TiltOutOfRange READ TiltOutOfRange NOTIFY Updated)
  // The values do not count from the device's own zero.
  Q_PROPERTY(bool IsZeroed READ IsZeroed NOTIFY Updated)
  // The text key of the most important warning; empty when the values can be trusted.
  Q_PROPERTY(QString Notice READ Notice NOTIFY Updated)
  // A tap on the picture runs ExecuteAction.
  Q_PROPERTY(bool HasAction READ HasAction NOTIFY Updated)

 public:
  // The values are those of the slot that shows the device; `paths` names the ones that this view fills.
  LiveDeviceVM(IDevice* device, ObjectListModel<ValueItem>& valueItems, LiveDeviceServices const& services,
               QStringList paths);

  void Initialize();
  void OnExit() override;

  bool IsOnline() const { return m_Device && m_Device->IsOnline(); }
  bool BatteryWarningVisible() const;
  bool TiltOutOfRange() const;
  bool IsZeroed() const;
  // Unknown when no device reports it.
  Orvo::DeviceDirection DeviceDirection() const;

  virtual QString Notice() const;
  virtual bool HasAction() const { return false; }
  virtual void ExecuteAction();
  // For the menu of the slot that shows the device.
  virtual std::vector<std::unique_ptr<ContextMenuItemVM>> CreateContextMenuItems() { return {}; }

  Q_SIGNAL void Updated();

 protected:
  // Writes all values under the picture.
  virtual void UpdateValueItems() {}
  // The device has measured; the values may still be the same.
  virtual void OnDataUpdated() { Refresh(); }
  void Refresh();

  void ShowValue(int line, QString const& name, double value, Quantity quantity, Classification classification);

  // Null until the device has reported what it can do.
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

// For an empty slot, and for devices that have no live picture.
class NoDeviceSelectedVM : public LiveDeviceVM {
  Q_OBJECT
  VIEW("Orvo/Controls/NoDeviceSelected.qml")

 public:
  NoDeviceSelectedVM(IDevice*, ObjectListModel<ValueItem>& valueItems, LiveDeviceServices const& services)
      : LiveDeviceVM(nullptr, valueItems, services, {}) {}
};

}  // namespace Kavrel::Orvo
