#pragma once

#include <vector>

#include "programs/shaft/scene/setup/ShaftSetupArranger.h"

namespace Kavrel::Orvo::Shaft {

// The wheel of the machine choice: the candidate types are mounted upright on a wheel that turns the chosen one into
// the machine's place in the row.
class MachineRevolver {
 public:
  static constexpr float Radius = 10;
  static constexpr int FramesPerStep = 10;

  // For the machine in this slot.
  MachineRevolver(ShaftSetupArranger const& row, int slot);

  // Turns on towards the type that the row has in the slot. Returns whether the wheel has moved.
  bool Tick(ShaftSetupArranger const& row);
  // The chosen model and its neighbours, named "Wheel" and their index among the types.
  QList<SceneObject> Models(ShaftSetupArranger const& row) const;

 private:
  int IndexOf(TrainItemType type) const;
  int Wrap(int index) const;

  int m_Slot;
  std::vector<TrainItemType> m_Types;
  int m_Current;  // -1: the machine's type is not on the wheel
  int m_Lag = 0;  // frames until the current type is in front; the sign is the direction
};

}  // namespace Kavrel::Orvo::Shaft
