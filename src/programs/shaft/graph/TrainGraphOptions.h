#pragma once

namespace Kavrel::Orvo::Shaft {

// What the train graph shows. An index of -1 selects nothing.
struct TrainGraphOptions {
  int FirstMachine = 0, MachineCount = 3;
  int SelectedCoupling = 0;
  int SelectedFootMachine = -1, SelectedFoot = -1;
  bool IsMirrored = false;
  // Also draws the result without the simulated moves, in grey.
  bool WithShadow = false;
};

}  // namespace Kavrel::Orvo::Shaft
