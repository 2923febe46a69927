#include "devices/services/devices/DeviceSlot.h"
#include "devices/services/functions/Node.h"
#include "foundation/Log.h"
#include "platform/Clock.h"
#include "platform/EnumName.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/indexing/LaserIndexMeasurementModel.h"

namespace Kavrel::Orvo::Indexing {

void LaserIndexMeasurementModel::StartAcquisition(SpiritLevelDirection direction, bool isCalibration) {
  m_IsAcquiring = true;
  m_Outcome = AcquisitionOutcome::Cancelled;
  Laser.EnableShakeWarning();
  Laser.SetLaserWait();
  if (Node* const node = Laser.LaserNode())
    m_NodeUpdated = node->ControlUpdated.Subscribe([this](Function&, auto const&) { CheckNode(); });
  m_Routines.Start(RunCalibrationVerification(direction, isCalibration));
}

void LaserIndexMeasurementModel::CancelAcquisition(AcquisitionOutcome outcome) {
  if (!m_IsStoring) End(outcome);
}

void LaserIndexMeasurementModel::End(AcquisitionOutcome outcome) {
  if (!std::exchange(m_IsAcquiring, false)) return;
  m_Outcome = outcome;
  m_IsStoring = false;
  AcquisitionEnded();
}

void LaserIndexMeasurementModel::StopAcquisition() {
  m_Routines.StopAll();
  m_NodeUpdated.Reset();
  m_IsAcquiring = false;
  m_IsStoreUnconfirmed = std::exchange(m_IsStoring, false);
  Laser.ResetLaserView();
  Laser.DisableShakeWarning(false);
  if (std::exchange(m_HasProposedOffsets, false) && !m_IsStoreUnconfirmed && LaserSlot.Selected())
    m_Offsets.Apply(*LaserSlot.Selected());
}

void LaserIndexMeasurementModel::CheckNode() {
  Node const* const node = Laser.LaserNode();
  if (!node) return;
  if (node->HasShakeWarning()) {
    Log::Debug("LaserIndexFSM", u"Laser has shake warning, cancelling calibration/verification");
    CancelAcquisition(AcquisitionOutcome::Shaken);
  } else if (node->Direction() != DeviceDirection::Horizontal) {
    Log::Debug("LaserIndexFSM", u"Laser left horizontal direction, cancelling calibration/verification");
    CancelAcquisition(AcquisitionOutcome::NotHorizontal);
  }
}

// A routine that is stopped by its own call runs on to its next wait, so each step checks that it is still acquiring.
Routine LaserIndexMeasurementModel::RunCalibrationVerification(SpiritLevelDirection direction, bool isCalibration) {
  Log::Debug(MODULE, u"Starting {0} of axis {1}", QString(isCalibration ? "calibration" : "verification"),
             EnumName(direction));
  if (!Axis(direction)) co_return End(AcquisitionOutcome::NoValues);
  if (isCalibration && (!Axis(direction)->IsOffsetZero() || m_Offsets.Writes().IsPending())) {
    // The readings must be free of offsets.
    m_Offsets.Apply(*LaserSlot.Selected());
    std::function<bool()> const isZero = [this, direction] {
      return Axis(direction) && Axis(direction)->IsOffsetZero();
    };
    co_await WaitForLaser(isZero);
    if (!m_IsAcquiring) co_return;
    co_await Seconds(CalibrationCompleteDelay);  // the readings may lag behind the reported offsets
  }

  AxisValues mean;
  co_await Sample(direction, mean);
  if (!m_IsAcquiring) co_return;
  AcquireProgress(100);
  co_await Seconds(CalibrationCompleteDelay);

  if (isCalibration)
    co_await WriteOffsets(direction, mean);
  else
    (direction == SpiritLevelDirection::X ? DataModel.XTiltError : DataModel.YTiltError) = mean.Tilt;
  if (!m_IsAcquiring) co_return;
  Log::Debug(MODULE, isCalibration ? u"Calibration complete" : u"Verification complete");
  End(AcquisitionOutcome::Completed);
}

// Readings without a value are left out; at least half of them must have one.
Routine LaserIndexMeasurementModel::Sample(SpiritLevelDirection direction, AxisValues& mean) {
  FrameLoop const& frames = m_Services.Frames;
  AxisValues sum;
  int count = 0, missing = 0;
  for (double const start = frames.Time(); frames.Time() < start + CalibrationDuration;) {
    AcquireProgress((frames.Time() - start) / CalibrationDuration * 100);
    CheckNode();
    if (!m_IsAcquiring) co_return;
    auto const axis = Axis(direction);
    if (axis && axis->IsTiltOutOfRange()) {
      Log::Debug("LaserIndexFSM", u"Laser went out of range, cancelling calibration/verification");
      co_return End(AcquisitionOutcome::OutOfRange);
    }
    if (axis && axis->Readings().IsValid()) {
      sum = {sum.Tilt + axis->Tilt.Value(), sum.Inclinometer + axis->Inclinometer.Value()};
      ++count;
    } else {
      ++missing;
    }
    co_await Seconds(CalibrationInterval);
  }
  if (count < missing) co_return End(AcquisitionOutcome::NoValues);
  mean = {sum.Tilt / count, sum.Inclinometer / count};
}

Routine LaserIndexMeasurementModel::WriteOffsets(SpiritLevelDirection direction, AxisValues mean) {
  if (!Axis(direction)) co_return End(AcquisitionOutcome::WriteFailed);
  IDevice& laser = *LaserSlot.Selected();
  m_HasProposedOffsets = true;
  m_Offsets.Propose(laser, direction, mean);
  co_await WaitForLaser();
  if (!m_IsAcquiring) co_return;
  if (direction == SpiritLevelDirection::X) {
    m_Offsets.Accept();
  } else {
    m_IsStoring = true;
    // Y last: a failure sets its offsets to 0 again, which must not happen to an axis that has a new date.
    for (int i = 0; i < 2; ++i) {
      m_Offsets.Store(laser, i == 0 ? SpiritLevelDirection::X : SpiritLevelDirection::Y);
      co_await WaitForLaser();
      if (!m_IsAcquiring) co_return;
    }
    m_Offsets.Complete(laser);
  }
  m_HasProposedOffsets = false;
}

Routine LaserIndexMeasurementModel::WaitForLaser(std::function<bool()> condition) {
  LaserWrites const& writes = m_Offsets.Writes();
  double const limit = m_Services.Time.Seconds() + LaserWrites::AnswerTimeLimit;
  while (m_Services.Time.Seconds() < limit && (writes.IsPending() || !writes.IsRefused())) {
    if (!writes.IsPending() && (!condition || condition())) co_return;
    co_await NextFrame();
  }
  if (!writes.IsRefused()) Log::Warn(MODULE, u"The laser did not answer during the indexing");
  End(AcquisitionOutcome::WriteFailed);
}

}  // namespace Kavrel::Orvo::Indexing
