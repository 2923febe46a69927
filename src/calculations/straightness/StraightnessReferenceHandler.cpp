#include "calculations/straightness/StraightnessReferenceHandler.h"

#include <stdexcept>

namespace Kavrel::Orvo {

using enum StraightnessReferenceMode;

bool StraightnessReferenceHandler::HasTwoReferencePoints() const {
  return m_Mode == TwoReferencePoints || m_Mode >= BestVerticalReferencePointsTotal;
}

std::shared_ptr<IStraightnessPoint> StraightnessReferenceHandler::ReferencePoint1() const {
  return m_Mode == SingleReferencePoint || HasTwoReferencePoints() ? m_ReferencePoints[0].lock() : nullptr;
}

std::shared_ptr<IStraightnessPoint> StraightnessReferenceHandler::ReferencePoint2() const {
  return HasTwoReferencePoints() ? m_ReferencePoints[1].lock() : nullptr;
}

bool StraightnessReferenceHandler::IsReferencePoint(IStraightnessPoint const& point) const {
  return ReferencePoint1().get() == &point || ReferencePoint2().get() == &point;
}

double StraightnessReferenceHandler::GetVerticalReferenceValue(double distance, double value) {
  if (ForceUpdate) UpdateReferencePointCalculations();
  return value - m_Vertical.At(distance);
}

double StraightnessReferenceHandler::GetHorizontalReferenceValue(double distance, double value) {
  if (ForceUpdate) UpdateReferencePointCalculations();
  return value - m_Horizontal.At(distance);
}

void StraightnessReferenceHandler::SetReferencePoint(IStraightnessPoint& point) {
  if (IsReferencePoint(point)) return;
  if (m_Mode == SingleReferencePoint) {
    m_ReferencePoints[1] = point.weak_from_this();
    m_Mode = TwoReferencePoints;
  } else if (HasTwoReferencePoints()) {
    m_ReferencePoints = {m_ReferencePoints[1], point.weak_from_this()};
    m_Mode = TwoReferencePoints;
  } else if (m_Mode != CustomReference) {
    m_ReferencePoints[0] = point.weak_from_this();
    m_Mode = SingleReferencePoint;
  }
  UpdateReferencePointCalculations();
}

void StraightnessReferenceHandler::UnsetReferencePoint(IStraightnessPoint& point) {
  if (!IsReferencePoint(point)) return;
  if (m_Mode == SingleReferencePoint) {
    m_Mode = NoReference;
  } else {
    if (ReferencePoint1().get() == &point) m_ReferencePoints[0] = m_ReferencePoints[1];
    SetOld();
    m_Mode = SingleReferencePoint;
  }
  UpdateReferencePointCalculations();
}

void StraightnessReferenceHandler::UpdateReferencePointCalculations() {
  if (m_Mode == NoReference) {
    SetOld();
    return;
  }
  auto const first = ReferencePoint1();
  if (!first) return;
  double const vertical = first->VerticalRawValue() + first->VerticalReferenceOffset();
  double const horizontal = first->HorizontalRawValue() + first->HorizontalReferenceOffset();
  if (m_Mode == SingleReferencePoint) {
    m_Vertical = {0, vertical};
    m_Horizontal = {0, horizontal};
  } else if (auto const second = ReferencePoint2()) {
    double const distance = first->Distance();
    double const length = distance - second->Distance();
    auto const through = [&](double value, double secondValue) {
      double const incline = (value - secondValue) / length;
      return StraightLine{incline, value - distance * incline};
    };
    m_Vertical = through(vertical, second->VerticalRawValue() + second->VerticalReferenceOffset());
    m_Horizontal = through(horizontal, second->HorizontalRawValue() + second->HorizontalReferenceOffset());
  }
}

void StraightnessReferenceHandler::SwapReferencePoint(IStraightnessPoint& newReferencePoint,
                                                      IStraightnessPoint& oldReferencePoint) {
  for (auto& slot : m_ReferencePoints) {
    if (slot.lock().get() != &oldReferencePoint) continue;
    slot = newReferencePoint.weak_from_this();
    UpdateReferencePointCalculations();
    return;
  }
  throw std::invalid_argument("Invalid reference point swap requested.");
}

void StraightnessReferenceHandler::SetBestReferences(IStraightnessPoint& first, IStraightnessPoint& second,
                                                     StraightnessReferenceMode mode) {
  m_ReferencePoints = {first.weak_from_this(), second.weak_from_this()};
  m_Mode = mode;
  UpdateReferencePointCalculations();
}

void StraightnessReferenceHandler::ClearReferences() {
  m_Mode = NoReference;
  UpdateReferencePointCalculations();
}

void StraightnessReferenceHandler::ForgetReferences() {
  m_Old = {};
  ClearReferences();
}

void StraightnessReferenceHandler::SetReferenceLineBestFit(StraightLine const& vertical, StraightLine const& horizontal,
                                                           StraightnessReferenceMode mode) {
  m_Vertical = vertical;
  m_Horizontal = horizontal;
  m_Mode = mode;
  SaveOld();
  UpdateReferencePointCalculations();
}

void StraightnessReferenceHandler::SetCustomReferenceLine(StraightLine const& vertical,
                                                          StraightLine const& horizontal) {
  m_Vertical = vertical;
  m_Horizontal = horizontal;
  m_Mode = CustomReference;
}

void StraightnessReferenceHandler::SetOld() {
  m_Vertical = m_Old.Vertical;
  m_Horizontal = m_Old.Horizontal;
  if (m_Old.Mode != NoReference) m_Mode = m_Old.Mode;
}

}  // namespace Kavrel::Orvo
