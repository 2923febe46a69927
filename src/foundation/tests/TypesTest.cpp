#include <gmock/gmock.h>

#include <cmath>
#include <limits>

#include "foundation/AssetsManager.h"
#include "foundation/VersionInfo.h"
#include "foundation/types/AxisTransform.h"
#include "foundation/types/ListExtensions.h"
#include "foundation/types/Prefix.h"
#include "foundation/types/ProgramTypeExtensions.h"
#include "foundation/types/UsefulExtensions.h"
#include "foundation/types/VersionUtils.h"
#include "platform/EnumName.h"
#include "platform/Files.h"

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
  EXPECT_EQ(ScaleTransform(2.5)(4), 10);
}

TEST(VersionUtils, OpensFilesOfTheSameAndOlderVersions) {
  struct {
    char const *Base, *Stored;
    bool IsCompatible;
  } const cases[] = {{"1.4.0", "1.4.0", true},          {"1.4.0", "1.3.9", true},   {"1.4", "1.4.2", true},
                     {"1.4.0", "1.10.0", false},        {"2.3.1", "3.0", false},    {"2.3.1", "2.3.2-beta", false},
                     {"2.3.1", "99999999999.0", false}, {"2.3.1", "unknown", true}, {"2.3.1", "7", true}};
  for (auto const& c : cases) {
    EXPECT_EQ(VersionUtils::IsCompatible(c.Base, c.Stored), c.IsCompatible) << c.Base << " opens " << c.Stored;
  }
  EXPECT_THROW(VersionUtils::IsCompatible("1.4", ""), std::invalid_argument);
  // A text made to keep a backtracking pattern busy for years.
  EXPECT_TRUE(VersionUtils::IsCompatible("12.0", "1" + QString(".11").repeated(5000) + '\n'));
  EXPECT_TRUE(VersionUtils::IsCompatible(VersionInfo::BundleVersionName(), "10.1.2"));
}

TEST(Prefix, CountsInLetters) {
  struct {
    int Index;
    char const* Label;
  } const cases[] = {{0, "A"}, {25, "Z"}, {26, "AA"}, {51, "AZ"}, {52, "BA"}, {701, "ZZ"}, {702, "AAA"}};
  for (auto const& c : cases) {
    EXPECT_EQ(Prefix::IndexToPrefix(c.Index), c.Label);
    EXPECT_EQ(Prefix::PrefixToIndex(QString(c.Label)), c.Index);
  }
  EXPECT_EQ(Prefix::PrefixToIndex(u"a1"), -1);
  EXPECT_EQ(Prefix::PrefixToIndex(QString(20, 'Z')), -1);
}

TEST(ListExtensions, DecimateFoldsNeighbours) {
  std::vector<int> list{0, 1, 2, 3, 4, 5, 6, 7, 8, 9};
  auto const last = [](std::span<int const> run) { return run.back() * 10 + static_cast<int>(run.size()); };
  Decimate(list, 10, last);
  EXPECT_EQ(list.size(), 10U);
  Decimate(list, 3, last);
  EXPECT_THAT(list, testing::ElementsAre(34, 63, 93));
  EXPECT_EQ(ClampGet(list, -1), 34);
  EXPECT_EQ(ClampGet(list, 3), 93);
}

TEST(UsefulExtensions, ClampTakesItsLimitsInEitherOrder) {
  EXPECT_EQ(Clamp(5, 10, 0), 5);
  EXPECT_EQ(Clamp(-1.0, 10.0, 0.0), 0);
  EXPECT_EQ(Clamp(11, 0, 10), 10);
  EXPECT_EQ(Clamp(std::numeric_limits<double>::quiet_NaN(), 10.0, 2.0), 2);
  EXPECT_EQ(ConvertRange(15.0, 0.0, 10.0, 100.0, 200.0), 250);
}

TEST(AssetsManager, FindsFilesInItsFolderOnly) {
  EXPECT_TRUE(AssetsManager::Exists("/texts/en-us.txt"));
  EXPECT_THAT(AssetsManager::GetFiles("texts", "en-*.txt"), testing::Contains(QString("texts/en-us.txt")));
  EXPECT_THROW(AssetsManager::GetFilePath("../CMakeLists.txt"), FileError);
}

}  // namespace
}  // namespace Kavrel::Orvo
