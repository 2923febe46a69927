#include "gui/controls/results/ShaftToleranceGradingUtils.h"

#include <stdexcept>

#include "foundation/texts/Lexicon.h"

namespace Kavrel::Orvo::ShaftToleranceGradingUtils {

QString AsString(ShaftToleranceGrading grading, Lexicon const& lexicon) {
  switch (grading) {
    case ShaftToleranceGrading::NoGrading:
      return {};
    case ShaftToleranceGrading::Bad:
      return lexicon["Shaft_Tolerance_Grading_Bad"];
    case ShaftToleranceGrading::Minimal:
      return lexicon["Shaft_Tolerance_Grading_Acceptable"];
    case ShaftToleranceGrading::Standard:
    case ShaftToleranceGrading::Precision:
      return lexicon["Shaft_Tolerance_Grading_Excellent"];
  }
  throw std::out_of_range("grading");
}

QString PrettyGrade(int grading) {
  static constexpr char const* Names[] = {"NoGrading", "Bad", "Minimal", "Standard", "Precision"};
  return grading >= -2 && grading <= 2 ? QString::fromLatin1(Names[grading + 2]) : QString::number(grading);
}

}  // namespace Kavrel::Orvo::ShaftToleranceGradingUtils
