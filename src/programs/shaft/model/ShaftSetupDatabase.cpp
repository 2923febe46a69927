/*
 * Builds the table of machine and coupling types once and answers lookups and name queries from
 * it. The table is a static inside ROSetupItems, filled on first use and constant afterwards, so a
 * pointer from GetSetupItem stays valid while the program runs. Names take two steps: the entry
 * gives a lexicon key, and the lexicon gives the text.
 */
#include "programs/shaft/model/ShaftSetupDatabase.h"

#include "foundation/texts/Lexicon.h"
#include "persistence/document/TrainItemTypes.h"
#include "platform/EnumName.h"
#include "programs/shaft/model/ShaftMachine.h"

namespace Kavrel::Orvo::Shaft::ShaftSetupDatabase {
namespace {

std::vector<int> FootCountsOf(TrainItemType type) {
  using enum TrainItemType;
  // Couplings must leave here, because the default case of the switch would give them 2 to 4 feet.
  if (!TrainItemTypes::IsMachineType(type)) return {};
  switch (type) {
    case EmptyShaft:
    case DetachedCardanFixture:
      return {0};
    case SupportBearing:
      return {1, 2};
    case DieselMotor:
    case Compressor4Throw:
    case Compressor6Throw:
    case GasTurbine_v1:
    case GasTurbine_v2:
    case Generator:
    case GenericMachine:
    case GenericBox:
    case GenericCylinder:
      return {2, 3, 4, 5, 6};
    default:
      return {2, 3, 4};
  }
}

std::vector<SetupItem> MakeSetupItems() {
  auto types = TrainItemTypes::SelectableMachineTypesArray();
  // The fixture is appended by hand so that lookups by type find an entry, and with it a name, for
  // it too.
  types.push_back(TrainItemType::DetachedCardanFixture);
  std::ranges::copy(TrainItemTypes::CouplingTypesArray(), std::back_inserter(types));
  std::vector<SetupItem> items;
  for (TrainItemType const type : types) {
    QString const id = EnumName(type);
    // The only machine with a through shaft that looks different from its two ends.
    bool const isFlippable = type == TrainItemType::GearChange;
    items.push_back({type, id, "MachineType_" + id, isFlippable, FootCountsOf(type)});
  }
  return items;
}

}  // namespace

std::vector<SetupItem> const& ROSetupItems() {
  static std::vector<SetupItem> const items = MakeSetupItems();
  return items;
}

SetupItem const* GetSetupItem(TrainItemType type) {
  auto const found = std::ranges::find(ROSetupItems(), type, &SetupItem::Type);
  // A linear search; the first entry of the type wins.
  return found != ROSetupItems().end() ? &*found : nullptr;
}

QString TypeName(TrainItemType type, Lexicon const& texts) {
  SetupItem const* const item = GetSetupItem(type);
  return item ? texts[item->NameKey] : QString();
}

QString DisplayName(ShaftMachine const& machine, Lexicon const& texts) {
  return machine.MachineName().isEmpty() ? TypeName(machine.MachineType(), texts) : machine.MachineName();
}

// The index counts from 0 and the name from 1, so index 0 gives "Machine 1".
QString ProposedName(int machineIndex) { return QStringLiteral("Machine %1").arg(machineIndex + 1); }

}  // namespace Kavrel::Orvo::Shaft::ShaftSetupDatabase
