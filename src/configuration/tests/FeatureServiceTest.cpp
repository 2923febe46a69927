#include "configuration/FeatureService.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

namespace Kavrel::Orvo {
namespace {

TEST(FeatureService, SwitchesSurviveARestart) {
  QTemporaryDir folder;
  ConfigManager config(folder.path());
  FeatureService features(config);
  EXPECT_EQ(features.GetFeatures().size(), 5U);
  EXPECT_EQ(features.GetFeatures(FeatureType::Beta).size(), 3U);
  EXPECT_FALSE(features.IsFeatureEnabled(Feature::OrvoTel));
  features.SetFeatureEnabled(Feature::OrvoTel, true);

  config.ClearCache();
  FeatureService const restarted(config);
  EXPECT_TRUE(restarted.IsFeatureEnabled(Feature::OrvoTel));
  EXPECT_FALSE(restarted.IsFeatureEnabled(Feature::RecordUnfiltered));
}

TEST(FeatureService, UnknownFeaturesOfOtherVersionsArePassedOver) {
  QTemporaryDir folder;
  ConfigManager config(folder.path());
  config.SaveConfig(
      "FeatureService",
      "<X><P><Key>RecordUnfiltered</Key><Value>true</Value></P><P><Key>77</Key><Value>true</Value></P></X>");
  EXPECT_TRUE(FeatureService(config).IsFeatureEnabled(Feature::RecordUnfiltered));
}

}  // namespace
}  // namespace Kavrel::Orvo
