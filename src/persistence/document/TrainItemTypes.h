#pragma once

#include <vector>

#include "foundation/types/Enumerations.h"

namespace Kavrel::Orvo {

enum class ItemType { NoItem, Machine, Coupling };

// Which kinds of machines and couplings a machine setup offers, in the order in which it shows them.
namespace TrainItemTypes {

ItemType GetItemType(TrainItemType kind);
inline bool IsMachineType(TrainItemType kind) { return GetItemType(kind) == ItemType::Machine; }
inline bool IsCouplingType(TrainItemType kind) { return GetItemType(kind) == ItemType::Coupling; }

std::vector<TrainItemType> SelectableMachineTypesArray();
// Those that may be placed between two couplings.
std::vector<TrainItemType> MiddleMachineTypesArray();
std::vector<TrainItemType> CouplingTypesArray();

}  // namespace TrainItemTypes
}  // namespace Kavrel::Orvo
