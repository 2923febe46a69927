#pragma once

namespace Kavrel::Orvo {

// Grades 0 to 2 are the levels of a tolerance table. Bad is outside every level.
enum class ShaftToleranceGrading { NoGrading = -2, Bad, Minimal, Standard, Precision };

}  // namespace Kavrel::Orvo
