#include "foundation/types/ProgramTypeExtensions.h"

#include "platform/EnumName.h"

namespace Kavrel::Orvo {

QString ToTag(ProgramType program) { return '@' + EnumName(program); }

std::optional<ProgramType> AsProgramType(QStringView tag) {
  return tag.startsWith('@') ? EnumFromName<ProgramType>(tag.mid(1)) : std::nullopt;
}

ProgramFacts FactsOf(ProgramType program) {
  switch (program) {
    case ProgramType::Values:
      return {"ValuesProgram", "Legacy.Icon.Program.Values", 0, "generate_values_report", true};
    case ProgramType::Shaft:
      return {"ShaftProgram", "Legacy.Icon.Program.Horizontal", 1, "generate_shaft_report", false};
    case ProgramType::Vertical:
      return {"Vertical", "Legacy.Icon.Program.Vertical", 2, "generate_shaft_report", false};
    case ProgramType::Train:
      return {"ShaftProgram", "Legacy.Icon.Program.Machinetrain", 3, "generate_shaft_report", false};
    case ProgramType::DetachedCardan:
      return {"DetachedCardanProgram", "Legacy.Icon.Program.DetachedCardan", 4, "generate_shaft_report", false};
    case ProgramType::Tremora:
      return {"TremoraProgram", "Legacy.Icon.Program.Tremora", 5, "generate_tremora_report", false};
    case ProgramType::Pulvo:
      return {"PulvoProgram", "Legacy.Icon.Program.Belt", 6, "generate_pulvo_report", false};
    case ProgramType::Vib:
      return {"VibProgram", "Legacy.Icon.Program.Vib", 7, "generate_vib_report", true};
    case ProgramType::Twist:
      return {"GeoBaseProgram", "Legacy.Icon.Program.Twist", 8, "generate_geo_report", false};
    case ProgramType::BasicFlatness:
      return {"GeoBaseProgram", "Legacy.Icon.Program.BasicFlatness", 9, "generate_geo_report", false};
    case ProgramType::Straightness:
      return {"StraightnessProgram", "Legacy.Icon.Program.Straightness", 10, "generate_straightness_report", false};
    case ProgramType::BoreCenter:
      return {"StraightnessProgram", "Legacy.Icon.Program.BoreCenter", 11, "generate_straightness_report", false};
    case ProgramType::Softfoot:
      return {"SoftfootProgram", nullptr, 0, nullptr, true};
    case ProgramType::Service:
      return {"ServiceProgram", nullptr, 0, nullptr, true};
    case ProgramType::MainMenu:
      return {"MainMenu", nullptr, 0, nullptr, true};
    case ProgramType::CalibrationTools:
      return {"CalibrationProgram", nullptr, 0, nullptr, false};
    case ProgramType::Bluetooth:
      break;
  }
  return {};
}

}  // namespace Kavrel::Orvo
