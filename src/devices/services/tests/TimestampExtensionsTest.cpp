#include "devices/services/TimestampExtensions.h"

#include <gtest/gtest.h>

using namespace Kavrel::Orvo::TimestampExtensions;

namespace {

TEST(TimestampExtensions, PacksDatesAndTimes) {
  QDate const monday(2024, 1, 1);
  EXPECT_EQ(ToUIntDate(monday), 1u + (1u << 5) + (2024u << 11) + (3u << 23));
  EXPECT_EQ(ToDate(ToUIntDate(monday)), monday);
  EXPECT_FALSE(ToDate(0).isValid());
  EXPECT_FALSE(ToDate(2024u << 11).isValid());
  EXPECT_EQ(ToUIntTime(QTime(13, 5, 9)), (13u << 16) + (5u << 8) + 9u);
  EXPECT_EQ(ToTime((13u << 16) + (5u << 8) + 9u), std::chrono::seconds(13 * 3600 + 5 * 60 + 9));
  EXPECT_EQ(ToDateTime(ToUIntDate(monday), (25u << 16) + 9u), QDateTime(monday.addDays(1), QTime(1, 0, 9)));
  EXPECT_EQ(YearAndWeekToDate(u"2101"), QDate(2021, 1, 4));
  EXPECT_EQ(YearAndWeekToDate(u"2002"), QDate(2020, 1, 6));
  EXPECT_FALSE(YearAndWeekToDate(u"210").isValid());
  EXPECT_FALSE(ToDateTime(0, 9).isValid());
}

}  // namespace
