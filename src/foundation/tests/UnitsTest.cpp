#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "foundation/AssetsManager.h"
#include "foundation/units/LocalizedUnit.h"
#include "foundation/units/UnitAndResolutionHandler.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo {
namespace {

using Q = Quantity;
using C = Classification;
constexpr double NaN = std::numeric_limits<double>::quiet_NaN();

TEST(UnitOfMeasurement, ConvertsThroughTheSystemUnit) {
  EXPECT_DOUBLE_EQ(UnitOfMeasurement(UnitInch).FromSystem(25.4), 0.9999999999999878);
  EXPECT_DOUBLE_EQ(UnitOfMeasurement(UnitDegreeFahrenheit).FromSystem(20), 68);
  EXPECT_DOUBLE_EQ(UnitOfMeasurement(UnitDegreeFahrenheit).ToSystem(68), 20);
  EXPECT_DOUBLE_EQ(UnitOfMeasurement(UnitDegreeKelvin).ToSystem(273.15), 0);
  EXPECT_TRUE(std::isnan(ConvertBetweenUnits(0, UnitDegreeKelvin, UnitDegreeFahrenheit)));
  EXPECT_DOUBLE_EQ(ConvertBetweenUnits(1, UnitInch, UnitMillimeter), 25.400000000000308);
  EXPECT_THROW(ConvertBetweenUnits(1, UnitInch, UnitDegree), std::invalid_argument);
}

TEST(UnitOfMeasurement, ReadsAnAngleAsLengthOverLength) {
  UnitOfMeasurement const slope(1, UnitMillimeter, 100, UnitMillimeter);
  EXPECT_EQ(slope.ShortName(), "mm/100 mm");
  EXPECT_DOUBLE_EQ(slope.FromSystem(1), 100);
  EXPECT_EQ(UnitOfMeasurement(1, UnitMillimeter, 1, UnitMeter).ShortName(), "mm/m");
  EXPECT_THROW(UnitOfMeasurement(1, UnitDegree, 1, UnitMeter), std::invalid_argument);
  EXPECT_THROW(UnitOfMeasurement(1, UnitMillimeter, 0, UnitMeter), std::invalid_argument);
}

TEST(ResolutionDefinition, RefusesNegativeNumbers) {
  EXPECT_EQ(FormatIntoString(1.26, {1, 0}), "1.3");
  EXPECT_THROW(ResolutionDefinition(-1, 0.1), std::invalid_argument);
  EXPECT_THROW(ResolutionDefinition(1, -0.1), std::invalid_argument);
}

TEST(UnitAndResolutionHandler, ShowsValuesAsTheUserWantsThem) {
  constexpr auto Metric = UnitSystem::Metric, Imperial = UnitSystem::Imperial;
  using enum PredefinedResolutions;
  struct {
    UnitSystem System;
    PredefinedResolutions Preset;
    double Value;
    Quantity Kind;
    Classification Class;
    char const *Text, *Unit;
  } const cases[] = {
      {Metric, Default, 12.26, Q::Length, C::Small, "12.3", "mm"},
      {Metric, Default, -12.26, Q::Length, C::Small, "-12.3", "mm"},
      {Metric, Default, 12.25, Q::Length, C::Small, "12.2", "mm"},  // just below the half in binary
      {Metric, Default, -0.04, Q::Length, C::Small, "0.0", "mm"},
      {Metric, Ultra, 0.12346, Q::Length, C::Small, "0.1235", "mm"},
      {Metric, Ultra, 99.5, Q::Length, C::Medium, "100", "mm"},
      {Metric, Default, NaN, Q::Length, C::Small, "---", "mm"},
      {Metric, Default, std::numeric_limits<double>::infinity(), Q::Length, C::Small, "---", "mm"},
      {Imperial, Default, 1, Q::Length, C::Small, "39", "mils"},
      {Imperial, High, 0.035, Q::Length, C::Small, "1.4", "mils"},
      {Imperial, Ultra, 1, Q::Length, C::Small, "39.370", "mils"},
      {Imperial, Default, 4.5, Q::Velocity, C::Medium, "0.177", "in/s"},
      {Imperial, Default, 1, Q::Acceleration, C::Large, "385.8", "in/s²"},
      {Metric, Default, 12.345, Q::Angle, C::Degree1D, "12.3", "°"},
      {Metric, Default, 0.01, Q::Angle, C::Degree2D, "0.57", "°"},
      {Metric, Default, 0.001, Q::Angle, C::Precision, "1.0", "mm/m"},
      {Imperial, Ultra, 0.001, Q::Angle, C::Precision, "1.0000", "mils/in"},
      {Metric, Default, 0.001, Q::Angle, C::Small, "0.1", "mm/100 mm"},
      {Imperial, High, 0.0006, Q::Angle, C::Small, "0.60", "mils/in"},
      {Metric, Default, 25, Q::Frequency, C::Small, "1500", "RPM"},
      {Metric, Default, 25, Q::Frequency, C::Medium, "25", "Hz"},
      {Metric, Default, 3.14, Q::Number, C::Small, "3.1", ""},
  };
  UnitAndResolutionHandler units;
  units.SetCurrentAngleSystem(AngleSystem::Medium);
  for (auto const& c : cases) {
    units.SetCurrentUnitSystem(c.System);
    units.SetDefaultResolution(c.Preset);
    units.SetResolutionForHighResolutionAngle(c.Preset);
    EXPECT_EQ(units.ViewString(c.Value, c.Kind, c.Class), c.Text);
    EXPECT_EQ(units.GetDefaultUnitString(c.Kind, c.Class), c.Unit);
  }
}

TEST(UnitAndResolutionHandler, ShowsALimitWithTheDecimalsThatItNeeds) {
  constexpr auto Metric = UnitSystem::Metric, Imperial = UnitSystem::Imperial;
  using enum PredefinedResolutions;
  struct {
    UnitSystem System;
    PredefinedResolutions Preset;
    double Limit;
    Quantity Kind;
    char const* Text;
  } const cases[] = {
      {Metric, High, 0.07, Q::Length, "0.07"},
      {Metric, High, 0.01, Q::Length, "0.01"},
      {Metric, High, 0.005, Q::Length, "0.005"},
      {Metric, High, -0.005, Q::Length, "-0.005"},
      {Metric, High, 0.00005, Q::Angle, "0.005"},
      {Metric, High, 0.0254 * 1.2, Q::Length, "0.03"},  // from a display unit that shows mils
      {Metric, Highest, 0.005, Q::Length, "0.005"},
      {Metric, Default, 0.07, Q::Length, "0.07"},
      {Imperial, High, 0.03, Q::Length, "1.2"},
      {Imperial, Default, 0.03, Q::Length, "1.2"},
      {Imperial, Default, 0.05, Q::Length, "2"},
      {Metric, High, 0, Q::Length, "0.00"},
      {Metric, High, 1e-300, Q::Length, "0.000000"},
      {Metric, High, NaN, Q::Length, "---"},
  };
  UnitAndResolutionHandler units;
  for (auto const& c : cases) {
    units.SetCurrentUnitSystem(c.System);
    units.SetDefaultResolution(c.Preset);
    EXPECT_EQ(units.LimitString(c.Limit, c.Kind), c.Text);
  }
}

TEST(UnitAndResolutionHandler, HasOneRuleForTemperatures) {
  UnitAndResolutionHandler units;
  units.SetCurrentUnitSystem(UnitSystem::Imperial);
  struct {
    TemperatureSystem System;
    char const *Text, *Unit;
  } const cases[] = {{TemperatureSystem::Celsius, "20.0", "°C"},
                     {TemperatureSystem::Fahrenheit, "68.0", "°F"},
                     {TemperatureSystem::Kelvin, "293.1", "K"}};
  for (auto const& c : cases) {
    units.SetCurrentTemperatureSystem(c.System);
    EXPECT_EQ(units.ViewString(20, Q::Temperature, C::Small), c.Text);
    EXPECT_EQ(units.GetDefaultUnitString(Q::Temperature, C::Small), c.Unit);
    double const shown = units.ConvertSystemToUserDefaultUnit(20, Q::Temperature, C::Small);
    EXPECT_DOUBLE_EQ(units.ConvertUserDefaultToSystemUnit(shown, Q::Temperature, C::Small), 20);
  }
}

TEST(UnitAndResolutionHandler, ShowsAnAngleAsGapOverALength) {
  UnitAndResolutionHandler units;
  EXPECT_EQ(units.ConvertSystemToUserGAPDefaultUnitAndResolutionString(0.0011, 250), "0.3");
  EXPECT_EQ(units.GetDefaultGAPUnitString(true, 250.04), "mm/250 mm");
  EXPECT_EQ(units.GetDefaultGAPUnitString(false, NaN), "mm/100 mm");
  units.SetCurrentUnitSystem(UnitSystem::Imperial);
  EXPECT_EQ(units.GetDefaultGAPUnitString(true, 1000), "mils/39.37 in");
}

// Every combination that a setting or a view can ask for has a unit, a resolution and a label, and comes back whole.
TEST(UnitAndResolutionHandler, KnowsEveryCombination) {
  Lexicon const lexicon(AssetsManager::Folder() + "/texts", "en-us");
  UnitAndResolutionHandler units;
  for (auto const& [system, systemName] : EnumEntries<UnitSystem>()) {
    units.SetCurrentUnitSystem(system);
    for (auto const& [angles, anglesName] : EnumEntries<AngleSystem>()) {
      units.SetCurrentAngleSystem(angles);
      for (auto const& [quantity, quantityName] : EnumEntries<Quantity>()) {
        for (auto const& [classification, name] : EnumEntries<Classification>()) {
          if (classification == C::Unknown) continue;
          double const shown = units.ConvertSystemToUserDefaultUnit(2.5, quantity, classification);
          EXPECT_DOUBLE_EQ(units.ConvertUserDefaultToSystemUnit(shown, quantity, classification), 2.5);
          EXPECT_NO_THROW(units.ViewString(2.5, quantity, classification));
          auto const label = LocalizedUnit::AsLocalizedString(units, lexicon, quantity, classification);
          EXPECT_FALSE(label.startsWith('<')) << label.toStdString();
        }
      }
    }
  }
  EXPECT_THROW(units.ViewString(1, Q::Length, C::Unknown), std::invalid_argument);
}

TEST(LocalizedUnit, FollowsTheSettings) {
  UnitAndResolutionHandler units;
  TestLexicon lexicon({{"Unit_mm", "Millimeter"}, {"Unit_in", "Inch"}});
  LocalizedUnit const label(units, lexicon, Q::Length, C::Medium);
  EXPECT_EQ(label.LocalizedString(), "Millimeter");
  units.SetCurrentUnitSystem(UnitSystem::Imperial);
  EXPECT_EQ(label.LocalizedString(), "Inch");
  EXPECT_EQ(LocalizedUnit::AsLocalizedString(units, lexicon, Q::Length, C::Medium, true), "\"");
}

TEST(Classification, IsReadInAnyLetterCase) {
  EXPECT_EQ(ParseClassification(u"small"), C::Small);
  EXPECT_EQ(ParseClassification(u"Tiny"), C::Unknown);
  EXPECT_EQ(ParseClassification(u""), C::Unknown);
}

}  // namespace
}  // namespace Kavrel::Orvo
