#pragma once

namespace Kavrel::Orvo {

// The direction of a result.
enum class ResultChannel { Horizontal, Vertical };
// How the shaft is mounted.
enum class MeasurementType { HorizontalShaft, VerticalShaft };

}  // namespace Kavrel::Orvo
