#include "devices/services/detectors/PsdDetectorModel.h"
#include "foundation/types/MathA.h"
#include "platform/StateMachine.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/measuring/ShaftMeasurementInstanceHandler.h"

namespace Kavrel::Orvo::Shaft {

void ShaftMeasurementInstanceHandler::DefineTransitions() {
  using enum States;
  using E = Events;
  using enum MeasurementMethod;
  auto& m = *m_FSM;
  auto const is = [this](MeasurementMethod method) { return [=, this] { return Method() == method; }; };

  m.In(Inactive).On(E::Activate).If([this] { return !m_DataModel.IsLocked(); }).GoTo(Active);

  m.In(Active).Contains({Active_Init, Active_Obstacles, Active_Acquiring, Active_AcquiringSweep,
                         Active_AcquiringUncoupledSweep, Active_Done, Active_Idle, Active_BorderWarning,
                         Active_AcquiringManual, Active_ZeroInclinometer, Active_Warning});
  m.In(Active).On(E::Inactivate).GoTo(Inactive);
  m.In(Active).On(E::CreateNewMeasurement).If([this] { return CanStartNewMeasurement(); }).GoTo(Active).Do([this] {
    InternalCreateNewMeasurement();
  });
  m.In(Active)
      .On(E::SwitchCoupling)
      .If([this] { return CanChangeMeasurementMethodValue() || CanStartNewMeasurement(); })
      .GoTo(Active)
      .Do([this](int index) {
        m_CouplingChangedNeedsToBeFired = true;
        m_DataModel.SetCurrentCouplingIndex(index);
      });

  m.In(Active_Init).On(E::Obstacles).GoTo(Active_Obstacles);
  m.In(Active_Init).On(E::Done).GoTo(Active_Done);
  m.In(Active_Obstacles).On(E::Idle).GoTo(Active_Idle);
  m.In(Active_Idle).On(E::Obstacles).GoTo(Active_Obstacles);
  for (auto const state : {Active_Obstacles, Active_Idle, Active_Done}) {
    m.In(state).On(E::RemoveLastValue).If([this] { return CanRemoveLastValue(); }).GoTo(Active_Init).Do([this] {
      InternalDeletePoint();
    });
  }
  for (auto const state : {Active_Obstacles, Active_Idle}) {
    m.In(state)
        .On(E::SwitchMethod)
        .If([this] { return CanChangeMeasurementMethodValue(); })
        .GoTo(state)
        .Do([this](MeasurementMethod method) {
          Current().SetMethod(method);
          MethodChanged();
        });
  }

  m.In(Active_Idle).On(E::BeginAcquire).If([this] { return HasBorderWarning(); }).GoTo(Active_BorderWarning);
  m.In(Active_Idle).On(E::BeginAcquire).If(is(Manual)).GoTo(Active_AcquiringManual);
  m.In(Active_Idle).On(E::BeginAcquire).If(is(Sweep)).GoTo(Active_AcquiringSweep);
  m.In(Active_Idle).On(E::BeginAcquire).If(is(UncoupledSweep)).GoTo(Active_AcquiringUncoupledSweep);
  m.In(Active_Idle).On(E::BeginAcquire).GoTo(Active_Acquiring);

  m.In(Active_BorderWarning).On(E::BorderWarningAccepted).If(is(Manual)).GoTo(Active_AcquiringManual);
  m.In(Active_BorderWarning).On(E::BorderWarningAccepted).GoTo(Active_Acquiring);
  m.In(Active_BorderWarning).On(E::BorderWarningDeclined).GoTo(Active_Obstacles).Do([this] {
    CancelBorderWarningUserInteraction();
  });

  auto const save = [this] { InternalSavePointMeasure(); };
  auto const isDoneInNext = [this] { return IsCompleteWith(ValuesCount() + 1); };
  m.In(Active_Acquiring).On(E::AbortAcquire).GoTo(Active_Idle);
  m.In(Active_Acquiring).On(E::AcquireDone).If(isDoneInNext).GoTo(Active_Done).Do(save);
  m.In(Active_Acquiring).On(E::AcquireDone).GoTo(Active_Idle).Do(save);

  // An aborted sweep that keeps its pairs is complete: from Active_Idle a second sweep would be appended to it.
  m.In(Active_AcquiringSweep).Contains({Active_AcquiringSweepRegistering, Active_AcquiringSweepFinishing});
  m.In(Active_AcquiringSweep).On(E::AbortAcquire).If([this] { return KeepsSweep(); }).GoTo(Active_Done);
  m.In(Active_AcquiringSweep).On(E::AbortAcquire).GoTo(Active_Idle);
  auto registering = m.In(Active_AcquiringSweepRegistering);
  registering.On(E::BeginAcquire).If([this] { return SweepIsOK(); }).GoTo(Active_AcquiringSweepFinishing).Do([this] {
    Current().SetIsUnfinished(false);
  });
  registering.On(E::BeginAcquire).GoTo(Active_Warning).Do([this] {
    MeasurementErrorOccurred(MeasurementError::TooSmallSweepAngle, Firing(E::MeasurementWarningOk), {});
  });
  m.In(Active_AcquiringSweepFinishing).On(E::BeginAcquire).GoTo(Active_Done);
  m.In(Active_Warning).On(E::MeasurementWarningOk).GoTo(Active_Idle);

  m.In(Active_AcquiringUncoupledSweep)
      .Contains({Active_AcquiringUncoupledSweepRegistering, Active_AcquiringUncoupledSweepWarning});
  m.In(Active_AcquiringUncoupledSweep).On(E::AbortAcquire).GoTo(Active_Idle);
  auto uncoupled = m.In(Active_AcquiringUncoupledSweepRegistering);
  uncoupled.On(E::BeginAcquire).If([this] { return UncoupledSweepIsOk(); }).GoTo(Active_Done);
  uncoupled.On(E::BeginAcquire).GoTo(Active_AcquiringUncoupledSweepWarning).Do([this] {
    MeasurementErrorOccurred(MeasurementError::UncoupledSweepPointCount, Firing(E::MeasurementWarningOk),
                             Firing(E::AbortAcquire));
  });
  uncoupled.On(E::RemoveLastValue).If([this] { return CanRemoveLastValue(); }).Do([this] {
    InternalDeletePoint();
    SetCanRemoveLastValue(ValuesCount() > 0);
  });
  m.In(Active_AcquiringUncoupledSweepWarning)
      .On(E::MeasurementWarningOk)
      .GoTo(Active_AcquiringUncoupledSweepRegistering);

  m.In(Active_Idle).On(E::ZeroingInclinometer).GoTo(Active_ZeroInclinometer);
  m.In(Active_ZeroInclinometer).On(E::ZeroingInclinometerDeclined).GoTo(Active_Idle);
  m.In(Active_ZeroInclinometer).On(E::ZeroingInclinometerAccepted).GoTo(Active_Idle).Do([this] {
    if (!m_Detectors.BothConnected()) return;
    double const angleM = m_Detectors.M()->DataView.InclinometerXY();
    double const angleS = m_Detectors.S()->DataView.InclinometerXY();
    double const zero = MathA::AdjustAngle180(MathA::Average(angleM, angleS));
    m_IsZeroRefused = MathA::AngleDiff(angleM, angleS) > MaxApartAtZero;
    if (!m_IsZeroRefused && !std::isnan(zero)) m_DataModel.SetZeroInclinometer(static_cast<float>(zero));
  });
}

}  // namespace Kavrel::Orvo::Shaft
