#include "devices/bus/catalogue/DetectorDatabase.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "configuration/FeatureService.h"
#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/bus/messages/PropertyNames.h"

namespace Kavrel::Orvo {

namespace {

TEST(DetectorDatabase, AddsTheFactsOfATypeToADevice) {
  PropertyCollection properties;
  DetectorDatabase::FillResource(properties, DetectorTypes::OrvoGar_M);
  PropertyCollection const expected{
      {Property::ExCertified, true},     {"psd0.size.width", 20.0},
      {"psd0.size.height", 20.0},        {Property::PsdFixtureOffset, 28.3},
      {Property::WarningThreshold, 0.3}, {Property::LaserType, LaserType::PointSingleAxis},
      {Property::Type, UnitType::M},     {Property::Protocol, ProtocolHint::TarnVexa},
      {"p.global.bluetooth", "LE"},      {Property::GlobalFilter, false},
      {Property::UnitName, "OrvoGarM"},  {Property::EMTY, 61}};
  EXPECT_EQ(properties, expected);

  PropertyCollection unknown;
  DetectorDatabase::FillResource(unknown, DetectorTypes::VibrometerUnit);
  EXPECT_TRUE(unknown.empty());
}

TEST(DetectorDatabase, ChoosesTypesByUseKindAndFeature) {
  using enum DetectorTypes;
  QTemporaryDir folder;
  ConfigManager config(folder.path());
  FeatureService features(config);
  auto const flatness = [&](FeatureService const* switches) {
    return DetectorDatabase::TypesFor(ForFlatness, {UnitType::M, UnitType::D}, switches);
  };
  EXPECT_EQ(flatness(&features), (std::vector{OrvoHol_M, OrvoNim}));
  EXPECT_EQ(flatness(nullptr), (std::vector{OrvoHol_M, OrvoNim, OrvoTel}));
  features.SetFeatureEnabled(Feature::OrvoTel, true);
  EXPECT_EQ(flatness(&features), (std::vector{OrvoHol_M, OrvoNim, OrvoTel}));
  EXPECT_EQ(DetectorDatabase::TypesFor(ForLongTrain, {UnitType::S}), (std::vector{OrvoGar_S, OrvoHol_S}));
}

TEST(DetectorDatabase, RanksTheModels) {
  EXPECT_EQ(DetectorDatabase::Tier(DetectorTypes::OrvoNim), DetectorDatabase::Tier(DetectorTypes::OrvoHol_M));
  EXPECT_EQ(DetectorDatabase::Tier(DetectorTypes::Corinne_M), -1);
  EXPECT_EQ(DetectorDatabase::TryGetUnitName(DetectorTypes::SUnit20x20), "S (Vey)");
  EXPECT_EQ(DetectorDatabase::TryGetUnitName(DetectorTypes::OrvoKem), std::nullopt);
}

}  // namespace

}  // namespace Kavrel::Orvo
