#pragma once

#include <QString>
#include <optional>

#include "foundation/types/Enumerations.h"

namespace Kavrel::Orvo {

// Measurement files carry their program as a tag among others: "@" and the member's name.
QString ToTag(ProgramType program);
// The program that a tag names; empty for any other tag.
std::optional<ProgramType> AsProgramType(QStringView tag);

// What other modules know of a program. No member has a default value, so that the compiler asks for each.
struct ProgramFacts {
  char const* SceneName;   // null when the type has no program
  char const* Icon;        // of its measurements; null when it has no files of its own
  int FilePosition;        // of its measurements, in a list that is sorted by type
  char const* ReportName;  // the base name of the files of the latest report; null without reports
  bool IsFastLoading;      // the session waits a shorter time before it shows the program
};
// All null for a number without a name, as in files of newer versions.
ProgramFacts FactsOf(ProgramType program);

}  // namespace Kavrel::Orvo
