#pragma once

#include <stdexcept>
#include <string>

#include "calculations/shaft/SimpleSoftfootModel.h"

namespace Kavrel::Orvo::Shaft {

// One of the eight feet at a coupling. Indices 1 to 4 are on the M machine (Right), 5 to 8 on the S machine (Left),
// each in the order near front, near rear, far rear, far front. Front is the end towards the first machine of the row.
struct FootModel : SoftfootFootName {
  static constexpr int Count = 8;
  static bool IsIndex(int index) { return index >= 1 && index <= Count; }
  static int FirstIndex(SoftfootMachine machine) { return machine == SoftfootMachine::Right ? 1 : 5; }

  explicit FootModel(int index) : Index(index), Number((index - 1) % 4 + 1) {
    if (!IsIndex(index)) throw std::logic_error("Foot " + std::to_string(index) + " is not a valid foot.");
    Machine = index <= 4 ? SoftfootMachine::Right : SoftfootMachine::Left;
    Side = Number <= 2 ? SoftFootSide::Near : SoftFootSide::Far;
    End = Number == 1 || Number == 4 ? SoftFootEnd::Front : SoftFootEnd::Rear;
  }

  int Index;
  int Number;  // within its machine, 1 to 4
};

}  // namespace Kavrel::Orvo::Shaft
