#pragma once

#include <QString>

#include "calculations/tolerances/ShaftToleranceGrading.h"

namespace Kavrel::Orvo {
class Lexicon;
}

namespace Kavrel::Orvo::ShaftToleranceGradingUtils {

constexpr bool OK(ShaftToleranceGrading grading) {
  return grading >= ShaftToleranceGrading::Minimal && grading <= ShaftToleranceGrading::Precision;
}
// The word for the user; empty for NoGrading. Throws std::out_of_range for a value that is no grade.
QString AsString(ShaftToleranceGrading grading, Lexicon const& lexicon);
// The name of the enumerator, or the number when there is none.
QString PrettyGrade(int grading);

}  // namespace Kavrel::Orvo::ShaftToleranceGradingUtils
