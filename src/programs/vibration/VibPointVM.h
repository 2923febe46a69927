#pragma once

#include "persistence/document/VibPart.h"
#include "programs/framework/SimpleListVM.h"

namespace Kavrel::Orvo::Vib {

// One row of the list of readings, in system units.
class VibPointVM : public PointVMBase {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED_READONLY(double, Velocity)
  NOTIFIED_READONLY(double, Acceleration)
  NOTIFIED_READONLY(double, RPM)
  NOTIFIED_READONLY(int, BDU)

 public:
  // Copies the numbers: the row outlives a deleted reading by a frame.
  void SetDataPoint(VibDetectorValue* reading) {
    m_DataPoint = reading;
    SetVelocity(reading->Velocity);
    SetAcceleration(reading->Acceleration);
    SetRPM(reading->RPM);
    SetBDU(reading->BDU);
  }
  VibDetectorValue* DataPoint() const { return m_DataPoint; }

 private:
  VibDetectorValue* m_DataPoint = nullptr;
};

using VibListVM = SimpleListVM<VibDetectorValue, VibPointVM>;

}  // namespace Kavrel::Orvo::Vib
