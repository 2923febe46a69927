#pragma once

#include "foundation/types/Enumerations.h"
#include "gui/controls/results/ResultBoxVM.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {
class Lexicon;
class UnitAndResolutionHandler;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Shaft {

class CalcContextCoupling;

// The two graded results of one coupling in one direction.
class CouplingViewModel : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(Kavrel::Orvo::ResultBoxVM* Left READ Left CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ResultBoxVM* Right READ Right CONSTANT)
  NOTIFIED(int, Index)
  NOTIFIED(bool, IsHorizontalView)
  // The machines are horizontal.
  NOTIFIED(bool, IsHorizontal, true)
  NOTIFIED(bool, SetupIsMirrored)
  NOTIFIED(bool, ShowLabel)
  NOTIFIED_READONLY(QString, CouplingLabel)
  NOTIFIED_READONLY(QString, LeftUnit)
  NOTIFIED_READONLY(QString, RightUnit)
  // In mm; NaN if the result has no offset.
  NOTIFIED_READONLY(double, Offset, qQNaN())
  // A cardan shaft has one result only.
  NOTIFIED_READONLY(bool, ShowLeft, true)
  NOTIFIED_READONLY(bool, ShowRight, true)
  NOTIFIED_READONLY(bool, HasThermalCompensation)

 public:
  CouplingViewModel(UnitAndResolutionHandler const& units, Lexicon const& lexicon)
      : m_Units(units), m_Lexicon(lexicon) {}

  ResultBoxVM* Left() { return &m_Left; }
  ResultBoxVM* Right() { return &m_Right; }

  void UpdateResult(CalcContextCoupling const& coupling);

 private:
  UnitAndResolutionHandler const& m_Units;
  Lexicon const& m_Lexicon;
  ResultBoxVM m_Left{nullptr, ResultChannel::Vertical, true};
  ResultBoxVM m_Right{nullptr, ResultChannel::Vertical, false};
};

}  // namespace Kavrel::Orvo::Shaft
