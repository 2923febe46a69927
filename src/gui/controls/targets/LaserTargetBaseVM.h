#pragma once

#include <QPointF>

#include "gui/controls/targets/TargetVM.h"

namespace Kavrel::Orvo {

// What a laser target shows of one detector: the spot or line, the values less the program's offsets, and warnings.
class LaserTargetBaseVM : public TargetVM {
  Q_OBJECT
  VIEW("Orvo/Controls/LaserTarget.qml")
  // The side of the letter: Qt::AlignLeft or Qt::AlignRight.
  NOTIFIED(int, TargetAlignment, Qt::AlignLeft)
  NOTIFIED_READONLY(QString, Letter)
  NOTIFIED(Kavrel::Orvo::Command*, DetectorMenuCommand)
  NOTIFIED(bool, CanOpenDetectorList, true)
  // The key of the text that says why there are no values; empty when there are.
  NOTIFIED_READONLY(QString, Notice)

  // In mm and degrees.
  NOTIFIED_READONLY(double, PSDHorizontalValue, NoValue)
  NOTIFIED_READONLY(double, PSDVerticalValue, NoValue)
  NOTIFIED_READONLY(double, InclinometerValue, NoValue)
  NOTIFIED_READONLY(bool, InclinometerVisible)
  NOTIFIED_READONLY(bool, HasHorizontalValue)
  NOTIFIED_READONLY(bool, HasVerticalValue)
  NOTIFIED_READONLY(double, BatteryPercentage, NoValue)
  NOTIFIED_READONLY(bool, BatteryWarningVisible)

  // The spot in mm from the middle, as the user sees the detector.
  NOTIFIED_READONLY(double, Psd0X, NoValue)
  NOTIFIED_READONLY(double, Psd0Y, NoValue)
  // In layout units, of which the detector's face has 640: the spot from left and bottom (-25 to 615), the laser line
  // (-640 to 640), the angle marker (-25 to 615), the centre lines (-320 to 320).
  NOTIFIED_READONLY(QPointF, LaserPointMargin)
  NOTIFIED_READONLY(double, LaserLineMargin)
  NOTIFIED_READONLY(double, AngleMargin)
  NOTIFIED_READONLY(double, CenterLineX)
  NOTIFIED_READONLY(double, CenterLineY)
  NOTIFIED_READONLY(bool, ShowVerticalCenterLine)
  NOTIFIED_READONLY(bool, IsLineLaser)

  // From 0 to 1.
  NOTIFIED_READONLY(double, LeftBorderWarningOpacity)
  NOTIFIED_READONLY(double, RightBorderWarningOpacity)
  NOTIFIED_READONLY(double, TopBorderWarningOpacity)
  NOTIFIED_READONLY(double, BottomBorderWarningOpacity)
  NOTIFIED_READONLY(bool, ShowSideBorderWarnings)

 public:
  LaserTargetBaseVM(DeviceSlot* slot, ITargetOffsetProvider* offsetProvider, Lexicon const& lexicon);

 private:
  void OnCurrentValueChanged() override;
  void OnModelChanged() override;
  void UpdateValues(PsdDetectorModel const* detector);
  void UpdatePositions(PsdDetectorModel const* detector);
  void UpdateWarnings(PsdDetectorModel const* detector);
};

}  // namespace Kavrel::Orvo
