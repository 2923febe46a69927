#pragma once

#include <QDateTime>
#include <chrono>
#include <cstdint>

namespace Kavrel::Orvo {

// The packed dates and times of units that speak the function protocol.
namespace TimestampExtensions {

std::uint32_t ToUIntDate(QDate date);
// An invalid date for 0, which stands for none, and for fields that are no date.
QDate ToDate(std::uint32_t packed);

std::uint32_t ToUIntTime(QTime time);
std::chrono::seconds ToTime(std::uint32_t packed);
// By the unit's own clock.
QDateTime ToDateTime(std::uint32_t packedDate, std::uint32_t packedTime);

}  // namespace TimestampExtensions
}  // namespace Kavrel::Orvo
