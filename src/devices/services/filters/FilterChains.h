#pragma once

#include <memory>

#include "devices/services/filters/ParentAwareFilter.h"

namespace Kavrel::Orvo {

enum class FilteredChannel { PSD, Inclinometer };

// The user chooses one of the levels below it.
inline constexpr int LongTermFilterLevel = 11;

// The chain for a filter level, for measuring or for viewing. A view chain settles faster and restarts automatically
// when its input jumps.
std::unique_ptr<ParentAwareFilter> MakeFilterChain(FilteredChannel channel, bool isMeasFilter, int level);

// Readings after which a view chain shows a new value that came without a jump.
int SettlingReadings(int level);

}  // namespace Kavrel::Orvo
