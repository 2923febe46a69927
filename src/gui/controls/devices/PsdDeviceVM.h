#pragma once

#include "devices/services/functions/Inclinometer.h"
#include "devices/services/functions/Psd.h"
#include "gui/controls/devices/LiveDeviceVM.h"

namespace Kavrel::Orvo {

// A detector and where the laser meets it. Positions are in mm from the middle of the detector; those "on the display"
// are turned the way the user looks at the device, which depends on its type.
class PsdDeviceVM : public LiveDeviceVM {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(bool Hit READ Hit NOTIFY Updated)
  // The height as it counts, after zeroing, and on the display.
  Q_PROPERTY(double V READ V NOTIFY Updated)
  Q_PROPERTY(double VPsdDisplay READ VPsdDisplay NOTIFY Updated)
  // The position of 0 on the display.
  Q_PROPERTY(double VOffset READ VOffset NOTIFY Updated)
  Q_PROPERTY(double HalfPsdSizeV READ HalfPsdSizeV NOTIFY Updated)
  // How strongly the view warns of each border, from 0 to 1.
  Q_PROPERTY(double LeftBorderWarningOpacity READ LeftBorderWarningOpacity NOTIFY Updated)
  Q_PROPERTY(double RightBorderWarningOpacity READ RightBorderWarningOpacity NOTIFY Updated)
  Q_PROPERTY(double TopBorderWarningOpacity READ TopBorderWarningOpacity NOTIFY Updated)
  Q_PROPERTY(double BottomBorderWarningOpacity READ BottomBorderWarningOpacity NOTIFY Updated)
  Q_PROPERTY(bool ShowSideBorderWarnings READ ShowSideBorderWarnings NOTIFY Updated)

 public:
  PsdDeviceVM(IDevice* device, ObjectListModel<ValueItem>& valueItems, LiveDeviceServices const& services,
              QStringList paths = {"v"})
      : LiveDeviceVM(device, valueItems, services, std::move(paths)) {}

  bool Hit() const { return !IsOffTarget(); }
  double V() const { return Position(&Psd::Y).View + m_VRefOffset; }
  double VPsdDisplay() const { return OnDisplay(&Psd::Y, VFlip()); }
  double VOffset() const { return ZeroOnDisplay(&Psd::Y, VFlip()) + m_VRefOffset; }
  double HalfPsdSizeV() const { return GetPsd() ? GetPsd()->PsdHeight() / 2 : NoValue; }
  // The page's own zero.
  double VRefOffset() const { return m_VRefOffset; }
  void SetVRefOffset(double value) { SetReference(m_VRefOffset, value); }

  double LeftBorderWarningOpacity() const { return SideWarning(-1); }
  double RightBorderWarningOpacity() const { return SideWarning(1); }
  double TopBorderWarningOpacity() const { return HeightWarning(1); }
  double BottomBorderWarningOpacity() const { return HeightWarning(-1); }
  bool ShowSideBorderWarnings() const;

  QString Notice() const override;

 protected:
  using Axis = FilteredSensorProperty Psd::*;

  void UpdateValueItems() override;

  void ShowPosition(int line, QString const& name, double value) {
    ShowValue(line, name, value, Quantity::Length, Classification::Small);
  }
  void SetReference(double& reference, double value);

  Psd const* GetPsd() const { return Function<Psd>(); }
  double HFlip() const { return m_Device && m_Device->Type() == UnitType::S ? -1 : 1; }
  FilteredPsdValues Position(Axis axis) const;
  double OnDisplay(Axis axis, double flip) const;
  double ZeroOnDisplay(Axis axis, double flip) const;
  bool IsOffTarget() const;

 private:
  double VFlip() const { return m_Device && m_Device->Type() != UnitType::S ? -1 : 1; }
  double SideWarning(double side) const;
  double HeightWarning(double side) const;

  double m_VRefOffset = 0;
};

// A detector that reads the height of a laser line.
class LineVM : public PsdDeviceVM {
  Q_OBJECT
  VIEW("Orvo/Controls/Line.qml")

 public:
  using PsdDeviceVM::PsdDeviceVM;
};

// A detector that reads the height of a laser spot.
class Point1DVM : public PsdDeviceVM {
  Q_OBJECT
  VIEW("Orvo/Controls/Point1D.qml")

 public:
  using PsdDeviceVM::PsdDeviceVM;
};

// A detector that reads a laser spot on two axes.
class Point2DVM : public PsdDeviceVM {
  Q_OBJECT
  VIEW("Orvo/Controls/Point2D.qml")
  Q_PROPERTY(double H READ H NOTIFY Updated)
  Q_PROPERTY(double HPsdDisplay READ HPsdDisplay NOTIFY Updated)
  Q_PROPERTY(double HOffset READ HOffset NOTIFY Updated)
  Q_PROPERTY(double HalfPsdSizeH READ HalfPsdSizeH NOTIFY Updated)

 public:
  Point2DVM(IDevice* device, ObjectListModel<ValueItem>& valueItems, LiveDeviceServices const& services)
      : PsdDeviceVM(device, valueItems, services, {"v", "h"}) {}

  double H() const { return Position(&Psd::X).View + m_HRefOffset; }
  double HPsdDisplay() const { return OnDisplay(&Psd::X, HFlip()); }
  // Unlike the vertical one, the horizontal reference is subtracted.
  double HOffset() const { return ZeroOnDisplay(&Psd::X, HFlip()) - m_HRefOffset; }
  double HalfPsdSizeH() const { return GetPsd() ? GetPsd()->PsdWidth() / 2 : NoValue; }
  double HRefOffset() const { return m_HRefOffset; }
  void SetHRefOffset(double value) { SetReference(m_HRefOffset, value); }

 private:
  void UpdateValueItems() override;
  void OnDataUpdated() override;

  double m_HRefOffset = 0;
  int m_UpdatesWithoutText = 0;
  bool m_WasHit = false;
};

// A detector that is turned around in a bore, with the angles at which points were taken.
class BoreCenterDeviceVM : public PsdDeviceVM {
  Q_OBJECT
  VIEW("Orvo/Controls/BoreCenterDevice.qml")
  // In degrees, as all angles here.
  Q_PROPERTY(double Incl READ Incl NOTIFY Updated)
  NOTIFIED_READONLY(QList<double>, RegisteredInclinometerPoints)
  NOTIFIED_READONLY(double, CurrentlySelectedPoint, NoValue)

 public:
  BoreCenterDeviceVM(IDevice* device, ObjectListModel<ValueItem>& valueItems, LiveDeviceServices const& services)
      : PsdDeviceVM(device, valueItems, services, {"v", "angle"}) {}

  double Incl() const { return Function<Inclinometer>() ? Function<Inclinometer>()->IncXY.Value() : NoValue; }

  void ClearRegisteredPoints() { SetRegisteredInclinometerPoints({}); }
  void AddRegisteredPoint(double angle) {
    SetRegisteredInclinometerPoints(RegisteredInclinometerPoints() + QList{angle});
  }
  void SelectPoint(double angle) { SetCurrentlySelectedPoint(angle); }

 private:
  void UpdateValueItems() override;
};

}  // namespace Kavrel::Orvo
