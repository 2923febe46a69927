#pragma once

#include "gui/controls/results/GradedLabelVM.h"
#include "programs/belt/pages/PulvoPageVM.h"
#include "programs/framework/dialogs/Question.h"

namespace Kavrel::Orvo::Pulvo {

// The live offset and angles with their grades, and the correction at the foot to adjust.
class MeasurementPageVM : public PulvoPageVM {
  Q_OBJECT
  VIEW("Orvo/Belt/MeasurementPage.qml")
  Q_PROPERTY(Kavrel::Orvo::GradedLabelVM* AngleResultV READ GetAngleResultV CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::GradedLabelVM* AngleResultH READ GetAngleResultH CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::GradedLabelVM* OffsetResultH READ GetOffsetResultH CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::Scene* VerticalScene READ VerticalScene CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::Scene* HorizontalScene READ HorizontalScene CONSTANT)
  NOTIFIED_READONLY(bool, AdjustFoot1)
  // The error of the foot to adjust against the other one: positive is too high, or too near the stationary machine.
  // NaN for the other foot, and without the distance F1-F2.
  NOTIFIED_READONLY(double, VerticalAdjustFoot1)
  NOTIFIED_READONLY(double, VerticalAdjustFoot2)
  NOTIFIED_READONLY(double, HorizontalAdjustFoot1)
  NOTIFIED_READONLY(double, HorizontalAdjustFoot2)
  NOTIFIED_READONLY(QString, ShimIcon)
  NOTIFIED_READONLY(bool, IsLeft)
  // False while the values are those of the last complete reading.
  NOTIFIED_READONLY(bool, IsLive)
  // Nothing is measured yet, and no device is connected or connecting.
  NOTIFIED_READONLY(bool, NeedsDevice)
  // By which the angles are graded; empty while they are not.
  NOTIFIED_READONLY(QString, Tolerance)
  COMMAND(ToleranceCommand, [this] { ShowTolerances(); })
  // To the page on which the distance between the feet is entered.
  COMMAND(EnterDistanceCommand, [this] { EnterDistance(); })
  NOTIFIED(bool, InGridView)
  COMMAND(SwitchGrid3DView, [this] { Send(InGridView() ? PulvoFSMEvent::View3D : PulvoFSMEvent::ViewGrid); })

 public:
  MeasurementPageVM(ApplicationServices const& services, PulvoProgram& owner);

  void OnEnter() override;
  void OnExit() override;
  Scene* VerticalScene() const;
  Scene* HorizontalScene() const;

  GapLabelVM AngleResultV, AngleResultH;
  OffsetLabelVM OffsetResultH;

 private:
  GradedLabelVM* GetAngleResultV() { return &AngleResultV; }
  GradedLabelVM* GetAngleResultH() { return &AngleResultH; }
  GradedLabelVM* GetOffsetResultH() { return &OffsetResultH; }
  void ShowTolerances();
  void EnterDistance();
  void UpdateResult();
  void UpdateMessage();
  void AskToMeasureAgain();

  Question m_Question;
};

}  // namespace Kavrel::Orvo::Pulvo
