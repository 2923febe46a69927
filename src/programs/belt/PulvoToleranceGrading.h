#pragma once

#include <QStringList>
#include <stdexcept>

#include "gui/controls/results/ShaftToleranceGradingUtils.h"

namespace Kavrel::Orvo::Pulvo {

// The numbers are those of ToleranceVector::Grade.
enum class PulvoToleranceGrading { NoGrading = -2, Bad, Acceptable, Excellent };

namespace PulvoToleranceGradingUtils {

constexpr bool OK(PulvoToleranceGrading grading) {
  return grading == PulvoToleranceGrading::Acceptable || grading == PulvoToleranceGrading::Excellent;
}

// The word for the user; empty for NoGrading. Throws std::out_of_range for a value that is no grade.
inline QString AsString(PulvoToleranceGrading grading, Lexicon const& lexicon) {
  if (grading > PulvoToleranceGrading::Excellent) throw std::out_of_range("grading");
  return ShaftToleranceGradingUtils::AsString(static_cast<ShaftToleranceGrading>(grading), lexicon);
}

// The name of the enumerator, or the number when there is none.
inline QString PrettyGrade(int grading) {
  return QStringList{"NoGrading", "Bad", "Acceptable", "Excellent"}.value(grading + 2, QString::number(grading));
}

}  // namespace PulvoToleranceGradingUtils
}  // namespace Kavrel::Orvo::Pulvo
