#pragma once

#include "programs/shaft/scene/setup/ShaftSetupArranger.h"

namespace Kavrel::Orvo::Shaft {

// Machines of these types, all with the same number of foot pairs.
inline QList<MachineKey> KeysOf(std::vector<TrainItemType> const& machines, int feet = 2,
                                TrainItemType coupling = TrainItemType::ShortFlex) {
  QList<MachineKey> keys;
  for (int i = 0; i < std::ssize(machines); ++i) {
    if (i > 0) keys << MachineKey{coupling, GetCouplingPrefix(i - 1), 0, false};
    keys << MachineKey{machines[i], GetMachinePrefix(i), feet, false};
  }
  return keys;
}

// A pump, gearboxes and a motor.
inline QList<MachineKey> TrainKeys(int machines, int feet = 2, TrainItemType coupling = TrainItemType::ShortFlex) {
  std::vector types(machines, TrainItemType::GearChange);
  types.front() = TrainItemType::Pump;
  types.back() = TrainItemType::ElectricMotor;
  return KeysOf(types, feet, coupling);
}

inline ShaftSetupArranger RowOf(QList<MachineKey> const& keys, bool isMirrored = false) {
  ShaftSetupArranger row;
  row.UpdateMachineImages(keys, isMirrored);
  return row;
}

}  // namespace Kavrel::Orvo::Shaft
