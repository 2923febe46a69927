#include "devices/services/TimestampExtensions.h"

#include <gtest/gtest.h>

using namespace Kavrel::Orvo::TimestampExtensions;

namespace {

TEST(TimestampExtensions, PacksDatesAndTimes) {
  QDate const monday(2024, 1, 1);
  EXPECT_EQ(ToUIntDate(monday), 1u + (1u << 5) + (2024u << 11) + (3u << 23));
  EXPECT_EQ(ToDate(ToUIntDate(monday)), monday);
  EXPECT_FALSE(ToDate(0).isValid());
  EXPECT_THROW(ToDate(2024u << 11), std::invalid_argument);
  EXPECT_EQ(ToUIntTime(QTime(13, 5, 9)), (13u << 16) + (5u << 8) + 9u);
  EXPECT_EQ(ToTime((13u << 16) + (5u << 8) + 9u), std::chrono::seconds(13 * 3600 + 5 * 60 + 9));
}

}  // namespace
