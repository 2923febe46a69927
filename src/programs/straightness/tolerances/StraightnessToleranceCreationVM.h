#pragma once

#include "gui/framework/ViewModelBase.h"
#include "programs/straightness/model/StraightnessToleranceService.h"

namespace Kavrel::Orvo {
class UnitAndResolutionHandler;
}

namespace Kavrel::Orvo::Straightness {

// The popup for a new tolerance. Its name follows the limits until the user types one.
class StraightnessToleranceCreationVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Straightness/AddStraightnessToleranceDialog.qml")
  Q_PROPERTY(bool IsBoreCenter MEMBER m_IsBoreCenter CONSTANT)
  NOTIFIED(bool, UseV, true)
  NOTIFIED(bool, UseH, true)
  NOTIFIED(double, VMax, NAN)
  NOTIFIED(double, VMin, NAN)
  NOTIFIED(double, HMax, NAN)
  NOTIFIED(double, HMin, NAN)
  NOTIFIED_READONLY(QString, Name)
  NOTIFIED_READONLY(bool, IsNameTaken)
  NOTIFIED_READONLY(bool, Valid)
  // Adds the tolerance and gives it to the measurement.
  COMMAND(
      SubmitToleranceCommand, [this] { Submit(); }, [this] { return Valid(); })

 public:
  StraightnessToleranceCreationVM(StraightnessToleranceService& service, UnitAndResolutionHandler const& units,
                                  bool isBoreCenter);

  Q_INVOKABLE void TypeName(QString const& name);

 private:
  StraightnessToleranceSO ToStraightnessTolerance() const;
  void Validate();
  void Submit();

  StraightnessToleranceService& m_Service;
  bool const m_IsBoreCenter;
  bool m_AutoGenerateName = true;
  std::vector<Subscription> m_Inputs;
};

}  // namespace Kavrel::Orvo::Straightness
