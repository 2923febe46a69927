/*
 * Converts between Qt dates and times and the packed integers of the devices. A date holds the day
 * in bits 0 to 4, the month from bit 5, the year from bit 11 and the weekday from bit 23; a time
 * holds seconds, minutes and hours in a byte each.
 */
#include "devices/services/TimestampExtensions.h"

namespace Kavrel::Orvo::TimestampExtensions {
namespace {

std::uint32_t Bits(std::uint32_t packed, int first, int count) { return packed >> first & ((1u << count) - 1); }

}  // namespace

std::uint32_t ToUIntDate(QDate date) {
  // The devices count weekdays from Saturday = 1.
  int const weekday = (date.dayOfWeek() + 1) % 7 + 1;
  // Friday, 15 March 2024 gives 15 | 3 << 5 | 2024 << 11 | 7 << 23 = 62865519.
  return static_cast<std::uint32_t>(date.day() | date.month() << 5 | date.year() << 11 | weekday << 23);
}

QDate ToDate(std::uint32_t packed) {
  // The weekday is ignored, since it follows from the date.
  return QDate(static_cast<int>(Bits(packed, 11, 12)), static_cast<int>(Bits(packed, 5, 6)),
               static_cast<int>(Bits(packed, 0, 5)));
}

QDate YearAndWeekToDate(QStringView yearAndWeek) {
  if (yearAndWeek.size() != 4) return {};
  // 4 January is in the first ISO week of every year. For "2412" it is a Thursday: 1 - 4 + 7 * 11
  // = 74 days later is Monday, 18 March 2024.
  QDate const inFirstWeek(2000 + yearAndWeek.first(2).toInt(), 1, 4);
  return inFirstWeek.addDays(1 - inFirstWeek.dayOfWeek() + 7 * (yearAndWeek.last(2).toInt() - 1));
}

std::uint32_t ToUIntTime(QTime time) {
  return static_cast<std::uint32_t>(time.second() | time.minute() << 8 | time.hour() << 16);
}

std::chrono::seconds ToTime(std::uint32_t packed) {
  return std::chrono::hours(Bits(packed, 16, 8)) + std::chrono::minutes(Bits(packed, 8, 8)) +
         std::chrono::seconds(Bits(packed, 0, 8));
}

QDateTime ToDateTime(std::uint32_t packedDate, std::uint32_t packedTime) {
  constexpr int Day = 24 * 3600;
  // The hour may exceed 23. 25:30:00 is 91800 seconds, which becomes the next day at 01:30.
  int const seconds = static_cast<int>(ToTime(packedTime).count());
  return QDateTime(ToDate(packedDate).addDays(seconds / Day), QTime(0, 0).addSecs(seconds % Day));
}

}  // namespace Kavrel::Orvo::TimestampExtensions
