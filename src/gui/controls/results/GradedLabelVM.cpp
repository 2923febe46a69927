#include "gui/controls/results/GradedLabelVM.h"

#include "foundation/units/UnitAndResolutionHandler.h"

namespace Kavrel::Orvo {

GradedLabelVM::GradedLabelVM(UnitAndResolutionHandler& units, Grader grader, GradePrinter gradePrinter,
                             Orvo::ResultChannel resultChannel, bool isLeft)
    : ResultChannel(resultChannel),
      m_Units(units),
      m_Grader(std::move(grader)),
      m_GradePrinter(std::move(gradePrinter)),
      m_IsLeft(isLeft),
      m_UnitsChanged(units.UnitAndResolutionSettingsUpdated.Subscribe([this] { NotifySign(); })) {}

void GradedLabelVM::SetRealValue(double value) {
  m_RealValue = value;
  SetToleranceValue(m_Grader(value));
  NotifyPropertyChanged("ToleranceGrading");
  NotifyPropertyChanged("RealValue");
  NotifySign();
}

void GradedLabelVM::NotifySign() {
  for (char const* name : {"IsPositive", "IsNegative", "ResultIcon"}) NotifyPropertyChanged(name);
}

Sign GradedLabelVM::DisplayedSign() const { return DisplayedText().toDouble() == 0 ? Sign::Zero : SignOf(m_RealValue); }

QString GradedLabelVM::ResultIcon() const {
  if (std::isnan(m_RealValue)) return {};
  return IconSelector::GetResultBoxIcon(IsShaftHorizontal(), DisplayedSign(), Calculation(), CouplingType);
}

void GradedLabelVM::SetIsMirrored(bool value) {
  if (!SetField(m_IsMirrored, value, "IsMirrored")) return;
  NotifyPropertyChanged("IconScaleX");
  NotifyPropertyChanged("IconScaleY");
}

int GradedLabelVM::IconScaleX() const {
  bool const isHorizontalView = ResultChannel == Orvo::ResultChannel::Horizontal;
  return IconSelector::ResultIconFlipX(IsShaftHorizontal(), CouplingType, isHorizontalView, m_IsLeft, m_IsMirrored) ? -1
                                                                                                                    : 1;
}

int GradedLabelVM::IconScaleY() const {
  bool const isHorizontalView = ResultChannel == Orvo::ResultChannel::Horizontal;
  return IconSelector::ResultIconFlipY(IsShaftHorizontal(), CouplingType, isHorizontalView, m_IsMirrored) ? -1 : 1;
}

QString OffsetLabelVM::DisplayedText() const {
  return m_Units.ViewString(RealValue(), Quantity::Length, Classification::Small);
}

void GapLabelVM::SetRealValue(double value) {
  GradedLabelVM::SetRealValue(value);
  NotifyPropertyChanged("RealValueWithGapLength");
}

void GapLabelVM::SetGapLength(double length) {
  m_GapLength = length;
  NotifyPropertyChanged("RealValueWithGapLength");
  NotifyPropertyChanged("ShowingGap");
  NotifySign();
}

QList<double> GapLabelVM::RealValueWithGapLength() const {
  return ShowingGap() ? QList{RealValue(), m_GapLength} : QList{RealValue()};
}

QString GapLabelVM::DisplayedText() const {
  return m_Units.ConvertSystemToUserGAPDefaultUnitAndResolutionString(RealValue(), m_GapLength);
}

}  // namespace Kavrel::Orvo
