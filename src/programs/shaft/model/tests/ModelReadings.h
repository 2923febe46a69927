#pragma once

#include "devices/demo/ModelMachine.h"
#include "programs/shaft/model/ShaftDataModel.h"

// Puts the readings of a model machine into a data model, without devices.
namespace Kavrel::Orvo::Shaft {

inline DetectorValuePair ReadingsOf(ModelMachine const& machine, double angle, int serialM = 104212) {
  auto const value = [&](ModelMachine::Reading const& reading, UnitType type, int serial) {
    // The detector model mirrors the inclination of S, so that both show the shaft angle.
    return DetectorValue{
        float(reading.PsdX), float(reading.PsdY), float(angle), type, serial, machine.FixtureOffset, 21};
  };
  DetectorValuePair pair;
  pair.Unit1value = value(machine.M(angle), UnitType::M, serialM);
  pair.Unit2value = value(machine.S(angle), UnitType::S, 104211);
  // It also inverts both axes of the spot.
  for (DetectorValue* const unit : {&pair.Unit1value, &pair.Unit2value}) {
    unit->X = -unit->X;
    unit->Y = -unit->Y;
  }
  return pair;
}

// The coupling's distances and those of the machine after it.
inline void EnterDistancesOf(ModelMachine const& machine, ShaftDataModel& data, int coupling = 0) {
  data.Coupling(coupling).SetSM(machine.SM);
  data.Coupling(coupling).SetSC(machine.SC);
  data.SetDistanceValue(coupling + 1, 0, machine.MF1);
  data.SetDistanceValue(coupling + 1, 1, machine.F1F2);
}

// Uses the current measurement if it is an empty one of that coupling.
inline ShaftMeasurementInstance& TakeMeasurementOf(ModelMachine const& machine, ShaftDataModel& data, int coupling = 0,
                                                   MeasurementMethod method = MeasurementMethod::NineTwelveThree) {
  auto measurement = data.CurrentMeasurement();
  if (measurement->Index() != coupling || measurement->HasCalculatedResult()) {
    measurement = data.CreateNewMeasurement(coupling);
  }
  measurement->SetMethod(method);
  int const step = method == MeasurementMethod::Sweep ? 5 : 90;
  for (int angle = 90; angle >= -90; angle -= step)
    measurement->ValuesCollection().Add(ReadingsOf(machine, angle), true);
  return *measurement;
}

// What live adjustment stores once the machine stands like this: one pair at 12 o'clock and one at 3 o'clock. In a
// train `side` is the machine that was moved.
inline void StoreAdjustmentTo(ModelMachine const& machine, ShaftDataModel& data, ShaftMeasurementInstance& measurement,
                              MeasurementAdjustment side = MeasurementAdjustment::AdjustmentToTheRight) {
  for (auto const method : {OffsetAngleLiveMethod::VLiveNarrow, OffsetAngleLiveMethod::HLiveNarrow}) {
    DetectorValuePair pair = ReadingsOf(machine, method == OffsetAngleLiveMethod::VLiveNarrow ? 0 : -90);
    pair.LiveMethod = method;
    pair.Adjustment = side;
    measurement.AdjustmentCollection().Add(pair, true);
  }
  data.SetIsAdjusted(true);
}

}  // namespace Kavrel::Orvo::Shaft
