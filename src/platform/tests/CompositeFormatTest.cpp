/*
 * Compares what Format and FixedText return with fixed strings, by tables that are walked once.
 * Format fills numbered placeholders from its arguments, and FixedText writes a number with a
 * given count of decimals. Both round a number as its decimal text reads, not by its binary value.
 */
#include "platform/CompositeFormat.h"

#include <gtest/gtest.h>

#include <limits>

namespace Kavrel::Orvo {
namespace {

double const NaN = std::numeric_limits<double>::quiet_NaN();
QDateTime const Morning(QDate(2026, 3, 7), QTime(8, 5, 9, 42), Qt::UTC);

TEST(CompositeFormat, FillsPlaceholders) {
  // Placeholders that cannot be filled stay in the text as they are, and inserted text is not
  // searched again: the argument "{0} {1}" comes out unchanged.
  struct Case {
    QString Result, Expected;
  } const cases[] = {
      {Format(u"{0} of {1}", 3, "seven"), "3 of seven"},
      {Format(u"{1:F2}|{0:F0}", 2.5, -0.125), "-0.13|3"},
      {Format(u"{0:F2}", 2.675), "2.68"},
      {Format(u"{0:F1}", -0.04), "0.0"},
      {Format(u"{0} {0:F2}", NaN), "--- ---"},
      {Format(u"{0} {1} {2} {3}", 0.1, 100000.0, -0.0001, 1e20), "0.1 100000 -0.0001 1e+20"},
      {Format(u"{0:X4} {1:D3}", 255, -7), "00FF -007"},
      {Format(u"[{0,-5}] [{0,5}]", "ab"), "[ab   ] [   ab]"},
      {Format(u"{0:yyyy-MM-dd HH:mm:ss.ffff}", Morning), "2026-03-07 08:05:09.0420"},
      {Format(u"{0:o}", Morning), "2026-03-07T08:05:09.0420000Z"},
      {Format(u"{0:h:mm tt}", Morning), "8:05 AM"},
      {Format(u"{{0}} {0}", true), "{0} True"},
      {Format(u"{2} {x} {0", 1), "{2} {x} {0"},
      {Format(u"{0}", "{0} {1}"), "{0} {1}"},
  };
  for (auto const& [result, expected] : cases) EXPECT_EQ(result, expected);
}

// 1.005 is stored slightly below its written value and still gives 1.01. 0.1 + 0.2 counts as 0.3,
// so 17 decimals show zeros, and a result of zero loses its minus.
TEST(CompositeFormat, RoundsHalvesAwayFromZeroAsTheyRead) {
  struct Case {
    double Value;
    int Decimals;
    char const* Expected;
  } const cases[] = {
      {0, 2, "0.00"},
      {9.995, 2, "10.00"},
      {99.5, 0, "100"},
      {-0.5, 0, "-1"},
      {0.05, 1, "0.1"},
      {0.049, 1, "0.0"},
      {1.005, 2, "1.01"},
      {0.1 + 0.2, 17, "0.30000000000000000"},
      {1234567.891, 1, "1234567.9"},
      {-1e-20, 3, "0.000"},
      {4e15, 1, "4000000000000000.0"},
  };
  for (auto const& [value, decimals, expected] : cases) EXPECT_EQ(FixedText(value, decimals), expected);
}

}  // namespace
}  // namespace Kavrel::Orvo
