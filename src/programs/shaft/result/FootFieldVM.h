#pragma once

#include <QtNumeric>

#include "calculations/shaft/IOffsetAngle.h"
#include "gui/framework/ForViews.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo::Shaft {

// The box of one foot pair in one direction. FootFieldsVM fills it.
class FootFieldVM : public VM {
  Q_OBJECT
  FOR_VIEWS
  // Such as "MF1", and the names of the box and of its foot in the scene.
  NOTIFIED(QString, InfoText)
  NOTIFIED(QString, Path)
  NOTIFIED(QString, SceneKey)
  // The number of the foot among those in view, from 1.
  NOTIFIED(QString, MachinePath)
  // In mm. Where the foot stands: plus is too high, or too far towards 3 o'clock. With ShowSimIcon, the planned move.
  NOTIFIED(double, RealValue, qQNaN())
  NOTIFIED(double, SubValue, qQNaN())
  NOTIFIED(bool, ShowSubValue)
  NOTIFIED(bool, ShowSimIcon)
  NOTIFIED(bool, AdjustHorizontal, true)
  NOTIFIED(bool, IsMirrored)
  NOTIFIED(bool, IsVisible, true)
  NOTIFIED(bool, HasResult)
  NOTIFIED(bool, IsLocked)
  NOTIFIED(bool, InLockFeet)
  NOTIFIED(bool, CanToggleLockFeet)
  NOTIFIED(bool, IsSelected)
  NOTIFIED(bool, CanSelect)
  // "locked", "none", or the sense of the correction: "up" (towards plus) or "down".
  Q_PROPERTY(QString Compensation READ Compensation NOTIFY MoveChanged)
  // The move as the picture shows it. Seen from above, up is away from the user.
  Q_PROPERTY(bool MovesUp READ MovesUp NOTIFY MoveChanged)
  Q_PROPERTY(bool PlusIsUp READ PlusIsUp NOTIFY MoveChanged)
  Q_PROPERTY(int MachineIndex MEMBER MachineIndex CONSTANT)
  COMMAND(TapCommand, [this] { Tapped(); })

 public:
  FootFieldVM(int machineIndex, int footIndex) : MachineIndex(machineIndex), FootIndex(footIndex) {}

  int MachineIndex;
  int FootIndex;
  Event<> Tapped;

  QString Compensation() const {
    return IsLocked() ? "locked" : qIsNaN(RealValue()) ? "none" : RealValue() < 0 ? "up" : "down";
  }
  // A mirrored setup is seen from its other side, which puts 3 o'clock at the bottom of the picture.
  bool PlusIsUp() const { return !(AdjustHorizontal() && IsMirrored()); }
  bool MovesUp() const { return (ShowSimIcon() ? RealValue() > 0 : RealValue() < 0) == PlusIsUp(); }

  Q_SIGNAL void MoveChanged();
};

}  // namespace Kavrel::Orvo::Shaft
