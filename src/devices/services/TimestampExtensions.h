#pragma once

#include <QDateTime>
#include <chrono>
#include <cstdint>

namespace Kavrel::Orvo {

// The packed dates and times of devices that speak the function protocol.
namespace TimestampExtensions {

std::uint32_t ToUIntDate(QDate date);
// Invalid for 0, which means "no date", and for impossible dates.
QDate ToDate(std::uint32_t packed);

// The Monday of an ISO week written as "YYWW"; an invalid date for a text of another length.
QDate YearAndWeekToDate(QStringView yearAndWeek);

std::uint32_t ToUIntTime(QTime time);
std::chrono::seconds ToTime(std::uint32_t packed);
// By the device's own clock.
QDateTime ToDateTime(std::uint32_t packedDate, std::uint32_t packedTime);

}  // namespace TimestampExtensions
}  // namespace Kavrel::Orvo
