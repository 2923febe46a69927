#pragma once

#include <QRandomGenerator>
#include <cstdint>
#include <limits>

namespace Kavrel::Orvo {

// The ids that identify the sender of a message on the device side.
namespace AppIdFactory {

inline constexpr std::int32_t DEMO_INTERFACE_ID = 0x1000BABE;
inline constexpr std::int32_t BTLE_INTERFACE_ID = 0x2000BABE;
inline constexpr std::int32_t ABT_INTERFACE_ID = 0x3000BABE;
inline constexpr std::int32_t TCP_INTERFACE_ID = 0x4000BABE;

// An id for a link, a bus or any other sender of requests. From any thread.
inline std::int32_t Next() { return QRandomGenerator::global()->bounded(std::numeric_limits<std::int32_t>::max()); }

}  // namespace AppIdFactory
}  // namespace Kavrel::Orvo
