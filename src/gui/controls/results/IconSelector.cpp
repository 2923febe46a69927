#include "gui/controls/results/IconSelector.h"

namespace Kavrel::Orvo {

static QString BySign(Sign sign, char const* positive, char const* negative, char const* zero) {
  return QString::fromLatin1(sign == Sign::Positive ? positive : sign == Sign::Negative ? negative : zero);
}

QString IconSelector::HorizontalOffset(Sign sign) {
  return BySign(sign, "OffsetUpIcon", "OffsetDownIcon", "AlignedIcon");
}
QString IconSelector::ShortFlexAngle(Sign sign) { return BySign(sign, "AngleUpIcon", "AngleDownIcon", "AlignedIcon"); }
QString IconSelector::ShortFlexGap(Sign sign) { return BySign(sign, "GapUpIcon", "GapDownIcon", "GapAlignedIcon"); }
QString IconSelector::SpacerShaftAngle(Sign sign) {
  return BySign(sign, "SpacerAngleUp", "SpacerAngleDown", "SpacerAngleAligned");
}
QString IconSelector::SpacerShaftGap(Sign sign) {
  return BySign(sign, "SpacerGapUp", "SpacerGapDown", "SpacerGapAligned");
}
QString IconSelector::VerticalOffset(Sign sign) {
  return BySign(sign, "OffsetUpVerticalIcon", "OffsetDownVerticalIcon", "AlignedVerticalIcon");
}
QString IconSelector::VerticalGap(Sign sign) {
  return BySign(sign, "GapUpVerticalIcon", "GapDownVerticalIcon", "GapAlignedVerticalIcon");
}
QString IconSelector::VerticalAngle(Sign sign) {
  return BySign(sign, "AngleUpVerticalIcon", "AngleDownVerticalIcon", "AlignedVerticalIcon");
}

QString IconSelector::GetShaftHorizontalIcon(Sign sign, CalculationType calctype, ShaftMeasurementType couplingType) {
  if (calctype == CalculationType::Offset) return HorizontalOffset(sign);
  bool const isGap = calctype == CalculationType::Gap;
  switch (couplingType) {
    case ShaftMeasurementType::OffsetAngle:
    case ShaftMeasurementType::Angle:
      return isGap ? ShortFlexGap(sign) : ShortFlexAngle(sign);
    case ShaftMeasurementType::AngleAngle:
      return isGap ? SpacerShaftGap(sign) : SpacerShaftAngle(sign);
  }
  return HorizontalOffset(Sign::Zero);
}

QString IconSelector::GetShaftVerticalIcon(Sign sign, CalculationType calctype) {
  if (calctype == CalculationType::Gap) return VerticalGap(sign);
  return calctype == CalculationType::Offset ? VerticalOffset(sign) : VerticalAngle(sign);
}

QString IconSelector::GetResultBoxIcon(bool isShaftHorizontal, Sign sign, CalculationType calctype,
                                       ShaftMeasurementType couplingType) {
  if (calctype == CalculationType::Offset && couplingType == ShaftMeasurementType::AngleAngle) return {};
  return isShaftHorizontal ? GetShaftHorizontalIcon(sign, calctype, couplingType)
                           : GetShaftVerticalIcon(sign, calctype);
}

QString IconSelector::GetToleranceIcon(int value) {
  static constexpr char const* Names[] = {"Warning", "Minimal", "Standard", "Precision"};
  if (value < -1 || value > 2) return {};
  return QStringLiteral("Icon.Shaft.Adjust.Tolerance.") + QLatin1StringView(Names[value + 1]);
}

bool IconSelector::ResultIconFlipX(bool isShaftHorizontal, ShaftMeasurementType couplingType, bool isHorizontalView,
                                   bool isLeft, bool isMirrored) {
  if (!isShaftHorizontal && isHorizontalView) return true;
  return couplingType == ShaftMeasurementType::AngleAngle ? isLeft : isMirrored;
}

bool IconSelector::ResultIconFlipY(bool isShaftHorizontal, ShaftMeasurementType, bool isHorizontalView,
                                   bool isMirrored) {
  return isShaftHorizontal && isHorizontalView && isMirrored;
}

std::pair<QString, QString> IconSelector::ResultIcons(ShaftMeasurementType type, bool showGap, bool isHorizontal) {
  CalculationType const second = showGap ? CalculationType::Gap : CalculationType::Angle;
  if (type == ShaftMeasurementType::AngleAngle) {
    QString const icon = GetShaftHorizontalIcon(Sign::Negative, second, type);
    return {icon + "Mirrored", icon};
  }
  return {GetResultBoxIcon(isHorizontal, Sign::Negative, CalculationType::Offset, type),
          GetResultBoxIcon(isHorizontal, Sign::Negative, second, type)};
}

ResultSymbols IconSelector::TableSymbols(ShaftMeasurementType type, bool showGap, bool isShaftHorizontal,
                                         bool isMirrored) {
  CalculationType const angle = showGap ? CalculationType::Gap : CalculationType::Angle;
  ResultSymbols symbols;
  for (int i = 0; i < 4; ++i) {
    bool const isHorizontalView = i >= 2, isLeft = i % 2 == 0;
    bool const isOffset = isLeft && type != ShaftMeasurementType::AngleAngle;
    if (isOffset && type == ShaftMeasurementType::Angle) continue;  // a cardan shaft has no offsets
    symbols.Columns[i] = {
        GetResultBoxIcon(isShaftHorizontal, Sign::Positive, isOffset ? CalculationType::Offset : angle, type),
        ResultIconFlipX(isShaftHorizontal, type, isHorizontalView, isLeft, isMirrored) ? -1 : 1,
        ResultIconFlipY(isShaftHorizontal, type, isHorizontalView, isMirrored) ? -1 : 1};
  }
  return symbols;
}

QString IconSelector::IconVerticalAxis(bool isHorizontalProgram) {
  return isHorizontalProgram ? "Icon.Vertical" : "Icon.12-6";
}
QString IconSelector::IconHorizontalAxis(bool isHorizontalProgram) {
  return isHorizontalProgram ? "Icon.Horizontal" : "Icon.9-3";
}

}  // namespace Kavrel::Orvo
