#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "foundation/types/AxisTransform.h"
#include "foundation/types/ProgramTypeExtensions.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo {
namespace {

TEST(ProgramType, TagsNameEveryProgram) {
  EXPECT_EQ(ToTag(ProgramType::Shaft), "@Shaft");
  EXPECT_EQ(EnumEntries<ProgramType>().size(), 17U);
  for (auto const& [program, name] : EnumEntries<ProgramType>()) EXPECT_EQ(AsProgramType('@' + name), program);
  for (auto const* other : {u"", u"@", u"Shaft", u"@shaft", u"@0", u"@Pump"}) EXPECT_FALSE(AsProgramType(other));
}

TEST(MathA, BringsAnglesIntoRange) {
  struct {
    double Angle, To360, To180;
  } const cases[] = {{-30, 330, -30},  {0, 0, 0},       {720, 360, 0},    {360, 360, 0},  {-360, 0, 0},
                     {190, 190, -170}, {180, 180, 180}, {-180, 180, 180}, {540, 180, 180}};
  for (auto const& c : cases) {
    EXPECT_EQ(MathA::AdjustAngle(c.Angle), c.To360) << c.Angle;
    EXPECT_EQ(MathA::AdjustAngle180(c.Angle), c.To180) << c.Angle;
  }
  EXPECT_TRUE(std::isnan(MathA::AdjustAngle(std::numeric_limits<double>::infinity())));
  EXPECT_TRUE(std::isnan(MathA::AdjustAngle180(std::numeric_limits<double>::quiet_NaN())));
}

TEST(MathA, ComparesAndAveragesAcrossNorth) {
  EXPECT_EQ(MathA::AngleDiff(350, 10), 20);
  EXPECT_EQ(MathA::AngleDiff(0, 180), 180);
  EXPECT_EQ(MathA::Average(350, 10), 0);
  EXPECT_EQ(MathA::AverageNoAdjust(300, 10), -25);
  EXPECT_EQ(MathA::AverageNoAdjust(10, 20), 15);
}

TEST(AxisTransform, MirrorsBeforeItWraps) {
  EXPECT_EQ(Angle_0_360_to_180_Transform(270), -90);
  EXPECT_EQ(Angle_0_360_to_180_Mirrored_Transform(90), -90);
  EXPECT_EQ(Angle_0_360_to_180_Mirrored_Transform(180), 180);
}

}  // namespace
}  // namespace Kavrel::Orvo
