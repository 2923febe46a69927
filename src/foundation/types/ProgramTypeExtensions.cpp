#include "foundation/types/ProgramTypeExtensions.h"

#include "platform/EnumName.h"

namespace Kavrel::Orvo {

QString ToTag(ProgramType program) { return '@' + EnumName(program); }

std::optional<ProgramType> AsProgramType(QStringView tag) {
  return tag.startsWith('@') ? EnumFromName<ProgramType>(tag.mid(1)) : std::nullopt;
}

QString ToSceneName(ProgramType program) {
  switch (program) {
    case ProgramType::Shaft:
    case ProgramType::Train:
      return QStringLiteral("ShaftProgram");
    case ProgramType::Vertical:
      return QStringLiteral("Vertical");
    case ProgramType::Values:
      return QStringLiteral("ValuesProgram");
    case ProgramType::Vib:
      return QStringLiteral("VibProgram");
    case ProgramType::Softfoot:
      return QStringLiteral("SoftfootProgram");
    case ProgramType::Service:
      return QStringLiteral("ServiceProgram");
    case ProgramType::Pulvo:
      return QStringLiteral("PulvoProgram");
    case ProgramType::Tremora:
      return QStringLiteral("TremoraProgram");
    case ProgramType::Twist:
    case ProgramType::BasicFlatness:
      return QStringLiteral("GeoBaseProgram");
    case ProgramType::DetachedCardan:
      return QStringLiteral("DetachedCardanProgram");
    case ProgramType::MainMenu:
      return QStringLiteral("MainMenu");
    case ProgramType::CalibrationTools:
      return QStringLiteral("CalibrationProgram");
    case ProgramType::Straightness:
    case ProgramType::BoreCenter:
      return QStringLiteral("StraightnessProgram");
    case ProgramType::Bluetooth:
      break;
  }
  return {};
}

bool IsFastLoading(ProgramType program) {
  return program == ProgramType::Values || program == ProgramType::Vib || program == ProgramType::Softfoot ||
         program == ProgramType::Service || program == ProgramType::MainMenu;
}

}  // namespace Kavrel::Orvo
