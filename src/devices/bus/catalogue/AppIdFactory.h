#pragma once

#include <QRandomGenerator>
#include <cstdint>
#include <limits>

namespace Kavrel::Orvo {

// The ids by which the parties of the device side know whose message it is.
namespace AppIdFactory {

inline constexpr std::int32_t DEMO_INTERFACE_ID = 0x1000BABE;
inline constexpr std::int32_t BTLE_INTERFACE_ID = 0x2000BABE;
inline constexpr std::int32_t ABT_INTERFACE_ID = 0x3000BABE;
inline constexpr std::int32_t TCP_INTERFACE_ID = 0x4000BABE;

// An id for a link, a bus or whoever sends requests. From any thread.
inline std::int32_t Next() { return QRandomGenerator::global()->bounded(std::numeric_limits<std::int32_t>::max()); }

}  // namespace AppIdFactory
}  // namespace Kavrel::Orvo
