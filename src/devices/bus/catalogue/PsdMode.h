#pragma once

namespace Kavrel::Orvo {

// The values of the detector property "mode": which axes the detector measures, and how fast.
enum class PsdMode { NormalY, FastY, NormalXY, FastXY };
constexpr bool HasX(PsdMode mode) { return mode == PsdMode::NormalXY || mode == PsdMode::FastXY; }

}  // namespace Kavrel::Orvo
