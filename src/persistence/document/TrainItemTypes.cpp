#include "persistence/document/TrainItemTypes.h"

#include <algorithm>

namespace Kavrel::Orvo::TrainItemTypes {
namespace {

enum class Place { None, End, Anywhere };  // where in a train the user can choose it

struct Row {
  TrainItemType Kind;
  ItemType Type;
  Place Selection;
};

using enum TrainItemType;
Row constexpr Rows[] = {
    {ElectricMotor, ItemType::Machine, Place::End},
    {DieselMotor, ItemType::Machine, Place::End},
    {Pump, ItemType::Machine, Place::End},
    {ShortFlex, ItemType::Coupling, Place::None},
    {SpacerShaft, ItemType::Coupling, Place::None},
    {DetachedCardan, ItemType::Coupling, Place::None},
    {Compressor2Throw, ItemType::Machine, Place::End},
    {Compressor4Throw, ItemType::Machine, Place::End},
    {Compressor6Throw, ItemType::Machine, Place::End},
    {GearChange, ItemType::Machine, Place::Anywhere},
    {GenericMachine, ItemType::Machine, Place::Anywhere},
    {SupportBearing, ItemType::Machine, Place::Anywhere},
    {GasTurbine_v1, ItemType::Machine, Place::End},
    {GasTurbine_v2, ItemType::Machine, Place::End},
    {EmptyShaft, ItemType::Machine, Place::Anywhere},
    {DetachedCardanFixture, ItemType::Machine, Place::None},
    {WindGearbox, ItemType::Machine, Place::End},
    {FlangeFan, ItemType::Machine, Place::End},
    {Generator, ItemType::Machine, Place::End},
    {GenericBox, ItemType::Machine, Place::Anywhere},
    {GenericCylinder, ItemType::Machine, Place::Anywhere},
    {BB1, ItemType::Machine, Place::End},
    {BB2, ItemType::Machine, Place::End},
    {BB3, ItemType::Machine, Place::End},
    {BB4, ItemType::Machine, Place::End},
    {BB5, ItemType::Machine, Place::End},
};

template <class Test>
std::vector<TrainItemType> KindsWhere(Test const& test) {
  std::vector<TrainItemType> kinds;
  for (Row const& row : Rows) {
    if (test(row)) kinds.push_back(row.Kind);
  }
  return kinds;
}

}  // namespace

ItemType GetItemType(TrainItemType kind) {
  auto const* const row = std::ranges::find(Rows, kind, &Row::Kind);
  return row != std::end(Rows) ? row->Type : ItemType::NoItem;
}

std::vector<TrainItemType> SelectableMachineTypesArray() {
  return KindsWhere([](Row const& row) { return row.Type == ItemType::Machine && row.Selection != Place::None; });
}

std::vector<TrainItemType> MiddleMachineTypesArray() {
  return KindsWhere([](Row const& row) { return row.Type == ItemType::Machine && row.Selection == Place::Anywhere; });
}

std::vector<TrainItemType> CouplingTypesArray() {
  return KindsWhere([](Row const& row) { return row.Type == ItemType::Coupling; });
}

}  // namespace Kavrel::Orvo::TrainItemTypes
