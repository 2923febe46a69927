#include "gui/controls/targets/LaserTargetBaseVM.h"

#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/detectors/PsdDetectorModel.h"
#include "foundation/texts/Lexicon.h"
#include "foundation/types/MathA.h"
#include "foundation/types/UsefulExtensions.h"
#include "gui/controls/devices/ConnectionNotice.h"
#include "gui/controls/targets/BorderWarning.h"

namespace Kavrel::Orvo {

LaserTargetBaseVM::LaserTargetBaseVM(DeviceSlot* slot, ITargetOffsetProvider* offsetProvider, Lexicon const& lexicon)
    : TargetVM(lexicon) {
  SetOffsetProvider(offsetProvider);
  SetSlot(slot);
}

void LaserTargetBaseVM::OnModelChanged() {
  if (Slot()) SetLetter(Texts["Detector_" + Slot()->Specification.Name]);
}

void LaserTargetBaseVM::OnCurrentValueChanged() {
  PsdDetectorModel const* const detector = PsdModel();
  UpdateValues(detector);
  UpdatePositions(detector);
  UpdateWarnings(detector);
}

void LaserTargetBaseVM::UpdateValues(PsdDetectorModel const* detector) {
  // Without X the spot is drawn in the middle, and its value is unknown.
  double const x = !detector ? NoValue : DualAxisWithoutX() ? 0 : detector->DataView.Psd0X();
  double const y = detector ? detector->DataView.Psd0Y() : NoValue;
  double const angle = detector ? detector->DataView.InclinometerXY() : NoValue;
  std::int32_t const serialNumber = detector ? detector->SerialNumber() : 0;
  UnitType const type = detector ? detector->Type() : UnitType::NoDevice;

  SetPSDHorizontalValue(!detector || DualAxisWithoutX() ? NoValue : x - Offset(serialNumber, Property::Psd0X));
  SetPSDVerticalValue(detector ? y - Offset(serialNumber, Property::Psd0Y) : y);
  SetInclinometerValue(detector ? MathA::AdjustAngle180(angle - Offset(0, Property::IncXY)) : angle);
  SetInclinometerVisible(!std::isnan(angle));
  SetPsd0X(type == UnitType::S ? -x : x);
  SetPsd0Y(type == UnitType::M || type == UnitType::D ? -y : y);
  SetHasHorizontalValue(!std::isnan(x));
  SetHasVerticalValue(!std::isnan(y));
  SetBatteryPercentage(detector ? detector->BatteryPercentage() : NoValue);
  SetBatteryWarningVisible(BatteryPercentage() <= 30);
}

void LaserTargetBaseVM::UpdatePositions(PsdDetectorModel const* detector) {
  // 0 when there is no value: a view cannot lay out NaN.
  auto const place = [](double value, double size, double from, double to) {
    double const position = ConvertRange(value, -size / 2, size / 2, from, to);
    return std::isfinite(position) ? position : 0;
  };
  auto const [width, height] = detector ? detector->Size() : PsdSize{NoValue, NoValue};
  SetLaserPointMargin({place(Psd0X(), width, -25, 615), place(Psd0Y(), height, -25, 615)});
  SetLaserLineMargin(place(Psd0Y(), height, -640, 640));
  SetAngleMargin(place(InclinometerValue(), width, -25, 615));

  double const sign = detector && (detector->Type() == UnitType::M || detector->Type() == UnitType::D) ? 1 : -1;
  auto const zero = [&](QString const& property) { return detector ? Offset(detector->SerialNumber(), property) : 0; };
  SetCenterLineX(DualAxisWithoutX() ? 0 : sign * place(zero(Property::Psd0X), width, -320, 320));
  SetCenterLineY(sign * place(zero(Property::Psd0Y), height, -320, 320));
  SetShowVerticalCenterLine(LaserType() == Orvo::LaserType::PointDualAxis);
  SetIsLineLaser(LaserType() == Orvo::LaserType::Line);
}

void LaserTargetBaseVM::UpdateWarnings(PsdDetectorModel const* detector) {
  bool const hasTwoAxes = detector && detector->LaserType() == Orvo::LaserType::PointDualAxis;
  bool const isOffTarget = !HasVerticalValue() || (hasTwoAxes && !HasHorizontalValue());
  auto const atSide = [&](double side) {
    if (!detector) return 0.0;
    return isOffTarget || !hasTwoAxes ? 1
                                      : NearBorder(Psd0X(), side, detector->Size().Width, detector->WarningThreshold());
  };
  auto const atHeight = [&](double side) {
    if (!detector) return 0.0;
    return isOffTarget ? 1 : NearBorder(Psd0Y(), side, detector->Size().Height, detector->WarningThreshold());
  };
  SetShowSideBorderWarnings(hasTwoAxes || isOffTarget);
  SetLeftBorderWarningOpacity(atSide(-1));
  SetRightBorderWarningOpacity(atSide(1));
  SetTopBorderWarningOpacity(atHeight(1));
  SetBottomBorderWarningOpacity(atHeight(-1));

  char const* const connection = Model() ? ConnectionNotice(*Model()) : "LaserTarget_Choose";
  SetNotice(connection ? connection : isOffTarget ? "LiveDevice_Notice_NoLaser" : "");
}

}  // namespace Kavrel::Orvo
