#pragma once

#include <QString>
#include <vector>

#include "foundation/types/Enumerations.h"

namespace Kavrel::Orvo {
class Lexicon;
}

namespace Kavrel::Orvo::Shaft {

class ShaftMachine;

// A machine or coupling type that the program shows.
struct SetupItem {
  TrainItemType Type;
  QString Id;       // the name of the type, which is also the name of its 3D model
  QString NameKey;  // lexicon key
  bool IsUserFlippable;
  std::vector<int> FootCountsSupported;  // ascending; empty for couplings
};

namespace ShaftSetupDatabase {

std::vector<SetupItem> const& ROSetupItems();
// Null for a type without an entry.
SetupItem const* GetSetupItem(TrainItemType type);
// In the user's language; empty for a type without an entry.
QString TypeName(TrainItemType type, Lexicon const& texts);
// The name that the user gave, or else that of the type.
QString DisplayName(ShaftMachine const& machine, Lexicon const& texts);
// Of an added machine, until the user chooses its type.
QString ProposedName(int machineIndex);

}  // namespace ShaftSetupDatabase

// One position in the arranged scene: a machine, or a coupling (no feet, never flipped).
struct MachineKey {
  TrainItemType MachineType;
  QString Tag;  // label prefix
  int FootCount;
  bool IsFlipped;

  bool operator==(MachineKey const&) const = default;
};

}  // namespace Kavrel::Orvo::Shaft
