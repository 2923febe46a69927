#pragma once

#include "devices/services/functions/Inclinometer.h"
#include "gui/controls/devices/LiveDeviceVM.h"

namespace Kavrel::Orvo {

// One axis of a level: a fine sensor with a small range, and a coarse one that reads any angle.
class LevelAxisVM : public NotifyPropertyChangedBase {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED_READONLY(double, FineAngle, NoValue)
  NOTIFIED_READONLY(double, CoarseAngle, NoValue)  // °
  // The fine sensor's range on either side.
  NOTIFIED_READONLY(double, HighPrecisionLimit)
  // The fine angle is the one that counts.
  NOTIFIED_READONLY(bool, InHighPrecision)
  // The position of the bubble, from -1 to 1. The middle half is the fine sensor's range, if the device has one.
  NOTIFIED_READONLY(double, BubblePosition)

 public:
  static constexpr double EndOfScale = 10;  // °, where the bubble stops

  void Update(double fineAngle, double coarseAngle, double highPrecisionLimit);
  bool HasValue() const { return InHighPrecision() || !std::isnan(CoarseAngle()); }
};

// Base of the pictures that look like spirit levels.
class LevelDeviceVM : public LiveDeviceVM {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(bool HasShakeWarning READ HasShakeWarning NOTIFY Updated)
  Q_PROPERTY(bool HasTemperatureWarning READ HasTemperatureWarning NOTIFY Updated)

 public:
  using LiveDeviceVM::LiveDeviceVM;

  bool HasShakeWarning() const;
  bool HasTemperatureWarning() const;
  QString Notice() const override;

 protected:
  // The device's axis by its names in both sensors.
  void Update(LevelAxisVM& axis, SensorProperty Tilt::*fine, SensorProperty Inclinometer::*coarse);
  void ShowAngle(int line, LevelAxisVM const& axis, QString const& coarseName, QString const& label);
  // A rising or a falling slope.
  static QString SlopeName(double angle);
  static constexpr char const* AngleName = "<icon>Icon.Angle.WithMargin</icon>";
};

// A laser transmitter can warn, which a tap acknowledges, and offers its settings.
class LaserLevelDeviceVM : public LevelDeviceVM {
  Q_OBJECT
  FOR_VIEWS

 public:
  using LevelDeviceVM::LevelDeviceVM;

  bool HasAction() const override { return HasShakeWarning() || HasTemperatureWarning(); }
  // One warning at a time.
  void ExecuteAction() override;
  std::vector<std::unique_ptr<ContextMenuItemVM>> CreateContextMenuItems() override;
};

// A laser in upright position, or a detector that is used instead of a laser.
class SpiritLevel1DVM : public LaserLevelDeviceVM {
  Q_OBJECT
  VIEW("Orvo/Controls/SpiritLevel1D.qml")
  Q_PROPERTY(Kavrel::Orvo::LevelAxisVM* Z READ GetZ CONSTANT)
  Q_PROPERTY(bool ShouldShowLaserIcon READ ShouldShowLaserIcon CONSTANT)

 public:
  SpiritLevel1DVM(IDevice* device, ObjectListModel<ValueItem>& valueItems, LiveDeviceServices const& services)
      : LaserLevelDeviceVM(device, valueItems, services, {"value"}),
        m_IsLaser(device && device->Type() == UnitType::Laser) {}

  LevelAxisVM Z;
  bool ShouldShowLaserIcon() const { return m_IsLaser; }

 private:
  LevelAxisVM* GetZ() { return &Z; }
  void UpdateValueItems() override;

  bool const m_IsLaser;
};

// A laser in flat position.
class SpiritLevel2DVM : public LaserLevelDeviceVM {
  Q_OBJECT
  VIEW("Orvo/Controls/SpiritLevel2D.qml")
  Q_PROPERTY(Kavrel::Orvo::LevelAxisVM* X READ GetX CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::LevelAxisVM* Y READ GetY CONSTANT)

 public:
  SpiritLevel2DVM(IDevice* device, ObjectListModel<ValueItem>& valueItems, LiveDeviceServices const& services)
      : LaserLevelDeviceVM(device, valueItems, services, {"x", "y"}) {}

  LevelAxisVM X, Y;

 private:
  LevelAxisVM* GetX() { return &X; }
  LevelAxisVM* GetY() { return &Y; }
  void UpdateValueItems() override;
};

// A level on a machine.
class MachineLevel1DVM : public LevelDeviceVM {
  Q_OBJECT
  VIEW("Orvo/Controls/MachineLevel1D.qml")
  Q_PROPERTY(Kavrel::Orvo::LevelAxisVM* X READ GetX CONSTANT)

 public:
  MachineLevel1DVM(IDevice* device, ObjectListModel<ValueItem>& valueItems, LiveDeviceServices const& services)
      : LevelDeviceVM(device, valueItems, services, {"value"}) {}

  LevelAxisVM X;

 private:
  LevelAxisVM* GetX() { return &X; }
  void UpdateValueItems() override;
};

}  // namespace Kavrel::Orvo
