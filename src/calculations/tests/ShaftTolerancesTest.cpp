#include <gmock/gmock.h>

#include <limits>
#include <stdexcept>

#include "calculations/tolerances/ShaftDefaultToleranceTables.h"
#include "calculations/tolerances/SimpleShaftToleranceManager.h"
#include "foundation/types/ColorConstants.h"

namespace Kavrel::Orvo {
namespace {

using testing::ElementsAre;
constexpr int None = ToleranceVector::NoTolerance;

TEST(ToleranceVector, GradesByTheLimitsThatAValueStaysBelow) {
  struct {
    std::vector<double> Limits;
    double Value;
    int Grade;
  } const cases[] = {
      {{0.21, 0.12, 0.06}, 0.25, -1},
      {{0.21, 0.12, 0.06}, 0.21, -1},
      {{0.21, 0.12, 0.06}, 0.2, 0},
      {{0.21, 0.12, 0.06}, 0.12, 0},
      {{0.21, 0.12, 0.06}, 0.1, 1},
      {{0.21, 0.12, 0.06}, -0.05, 2},
      {{0.21, 0.12, 0.06}, HUGE_VAL, -1},
      {{0.21, 0.12, 0.06}, NAN, None},
      {{0.001}, 0.0005, 0},
      {{NAN, 0.5}, 0.1, None},
      {{0.5, NAN}, 0.1, 1},
      {{}, 0.1, None},
  };
  for (auto const& [limits, value, grade] : cases) {
    EXPECT_EQ((ToleranceVector{limits}.Grade(value)), grade) << testing::PrintToString(limits) << ' ' << value;
  }
  EXPECT_TRUE(std::isnan(ToleranceVector{{1}}.Item(1)));
}

struct Store : IShaftToleranceStore {
  std::vector<ShaftTolerancesSO> Load() override { return FromXml<std::vector<ShaftTolerancesSO>>(Text); }
  void Save(std::vector<ShaftTolerancesSO> const& tables) override { Text = ToXml(tables); }
  QByteArray Text = ToXml(std::vector<ShaftTolerancesSO>());
};

class ShaftTolerances : public testing::Test {
 protected:
  void Choose(TrainItemType type, QString const& name) {
    Manager.SetCouplingType(type);
    ASSERT_TRUE(Manager.TrySetTableByName(name));
  }
  static OffsetAngleTolerance UserRow(QString const& name) {
    return {name, {{0.1, 0.05}}, {{0.001, 0.0005}}, UnitSystem::Metric, NAN};
  }

  Store Tables;
  SimpleShaftToleranceManager Manager{Tables};
};

TEST_F(ShaftTolerances, TheSpeedSelectsTheRow) {
  struct {
    TrainItemType Type;
    char const* Table;
    double Speed;
    char const* Row;
  } const cases[] = {
      {TrainItemType::ShortFlex, "kavrel", 999, "sfs-0-1000"},
      {TrainItemType::ShortFlex, "kavrel", 1000, "sfs-1000-2000"},
      {TrainItemType::ShortFlex, "kavrel", 4999, "sfs-4000+"},
      {TrainItemType::ShortFlex, "kavrel", 20000, "sfs-4000+"},
      {TrainItemType::ShortFlex, "kavrel", NAN, "sfs-"},
      {TrainItemType::ShortFlex, "ansi/asa s2.75-2017", 600, "sfa-0-600"},
      {TrainItemType::ShortFlex, "ansi/asa s2.75-2017", 601, "sfa-601-900"},
      {TrainItemType::ShortFlex, "ansi/asa s2.75-2017", 6000, "sfa-5001-6000"},
      {TrainItemType::ShortFlex, "ansi/asa s2.75-2017", 6001, "sfa-6001-"},
      {TrainItemType::SpacerShaft, "Kavrel", 5001, "sss-5001+"},
      {TrainItemType::SpacerShaft, "ANSI/ASA S2.75-2017", 1500, "ssa-1201-1800"},
      {TrainItemType::DetachedCardan, "Kavrel", 1500, "sfs-"},
  };
  for (auto const& [type, table, speed, row] : cases) {
    Choose(type, table);
    Manager.SetRPM(speed / 60);
    EXPECT_EQ(Manager.Tolerance()->Name, row) << speed;
  }
  Manager.SetRPM(0);
  EXPECT_EQ(Manager.RPM(), 25);
}

TEST_F(ShaftTolerances, GradesHaveNamesAndColours) {
  Choose(TrainItemType::ShortFlex, ShaftDefaultToleranceTables::AnsiName);
  Manager.SetRPM(10);
  EXPECT_EQ(Manager.OffsetGrade(0.25), None);
  Manager.SetEnabled(true);
  struct {
    double Offset;
    int Grade;
    char const* Key;
    QColor Color;
  } const cases[] = {
      {0.25, -1, "Shaft_Tolerance_Grading_Bad", ColorConstants::WarningBright},
      {0.15, 0, "report_template_minimal", ColorConstants::SignalOrange},
      {0.08, 1, "report_template_standard", ColorConstants::SignalYellow},
      {0.03, 2, "report_template_precision", ColorConstants::OkBright},
      {NAN, None, "Shaft_Tolerance_Grading_Bad", Qt::white},
  };
  for (auto const& [offset, grade, key, color] : cases) {
    EXPECT_EQ(Manager.OffsetGrade(offset), grade);
    EXPECT_EQ(Manager.CurrentTable()->GetToleranceLevelTranslationKey(grade), key);
    EXPECT_EQ(Manager.CurrentTable()->GradingBackground(grade), color);
  }
  EXPECT_EQ(Manager.CurrentTable()->GradingBackground(3), QColor(Qt::white));
  EXPECT_EQ(Manager.CurrentTable()->GetToleranceLevelBackgroundColor(9), ColorConstants::OkBright);

  Choose(TrainItemType::DetachedCardan, ShaftDefaultToleranceTables::StandardName);
  Manager.SetRPM(NAN);
  EXPECT_TRUE(Manager.Validate());
  EXPECT_EQ(Manager.AngleGrade(0.0009), 0);
  EXPECT_EQ(Manager.AngleGrade(0.001), -1);
  EXPECT_EQ(Manager.OffsetGrade(9), None);
  Choose(TrainItemType::SpacerShaft, ShaftDefaultToleranceTables::StandardName);
  EXPECT_FALSE(Manager.Validate());
}

TEST_F(ShaftTolerances, RaisesTolerancesChangedOnlyForChangesOfTheGrading) {
  Choose(TrainItemType::ShortFlex, ShaftDefaultToleranceTables::StandardName);
  QStringList log;
  auto const changes = Manager.TolerancesChanged.Subscribe([&] {
    log << "!";
    Manager.TrySetTableByName(Manager.CurrentTable()->Name);  // what a stored choice does
  });
  auto const properties = Manager.SubscribePropertyChanged([&](auto&, QLatin1StringView name) { log << name; });
  Manager.SetEnabled(true);
  Manager.SetEnabled(true);
  Manager.TrySetTableByName(ShaftDefaultToleranceTables::AnsiName);
  Manager.SetRPM(0);
  Manager.SetCouplingType(TrainItemType::SpacerShaft);
  EXPECT_THAT(log, ElementsAre("!", "Enabled", "CurrentTable", "!", "RPM", "CouplingType", "FilteredTables"));
}

TEST_F(ShaftTolerances, CouplingsShareTheStoredUserTables) {
  SimpleShaftToleranceManager other(Tables);
  Manager.SetCouplingType(TrainItemType::ShortFlex);
  other.SetCouplingType(TrainItemType::SpacerShaft);
  Manager.AddToleranceTable("kavrel", {UserRow("mine")}, UnitSystem::Metric);
  EXPECT_EQ(Manager.CurrentTable()->Name, "Kavrel") << "the name is taken";

  Manager.AddToleranceTable("Mine", {UserRow("mine")}, UnitSystem::Metric);
  Manager.AddToleranceTable("Gone", {UserRow("gone")}, UnitSystem::Metric);
  other.AddToleranceTable("Mine", {UserRow("other")}, UnitSystem::Metric);
  EXPECT_TRUE(Manager.DeleteToleranceTable("GONE"));
  EXPECT_FALSE(Manager.DeleteToleranceTable("gone"));
  EXPECT_EQ(Manager.CurrentTable()->Name, "Kavrel");
  Manager.Add(
      std::make_shared<ShaftCouplingToleranceTable>("Mine", UnitSystem::Metric, TrainItemType::DetachedCardan, false));
  EXPECT_EQ(Manager.CurrentTable()->Name, "Kavrel");

  SimpleShaftToleranceManager next(Tables);
  EXPECT_EQ(next.ToleranceTableNames().mid(5), QStringList({"Mine", "Mine", "Mine"}));
  next.SetCouplingType(TrainItemType::SpacerShaft);
  ASSERT_TRUE(next.TrySetTableByName("mine"));
  EXPECT_EQ(next.Tolerance()->Name, "other");
  EXPECT_THAT(next.Angle()->Limits, ElementsAre(0.001, 0.0005));
}

// The user has deleted the table since, or made another one of its name, or has never had it.
TEST_F(ShaftTolerances, AMeasurementKeepsItsOwnLimitsAndTheUserHisTables) {
  Manager.SetCouplingType(TrainItemType::ShortFlex);
  Manager.AddToleranceTable("Pump", {{"Pump", {{0.5, 0.4}}, {{0.001, 0.0005}}}}, UnitSystem::Metric);
  ShaftTolerancesSO const stored(Manager.CurrentTable().get(), true);
  for (bool const hasAnother : {false, true}) {
    Manager.DeleteToleranceTable("Pump");
    if (hasAnother)
      Manager.AddToleranceTable("Pump", {{"Pump", {{0.02, 0.01}}, {{0.001, 0.0005}}}}, UnitSystem::Metric);
    QByteArray const users = Tables.Text;
    SimpleShaftToleranceManager opened(Tables);
    opened.SetCouplingType(TrainItemType::ShortFlex);
    opened.UseMeasurementTable(stored);
    opened.SetEnabled(true);
    opened.LoadUserTables();
    EXPECT_EQ(opened.OffsetGrade(0.3), 1);
    EXPECT_EQ(opened.FilteredTables().size(), hasAnother ? 4 : 3);
    EXPECT_FALSE(opened.IsUserTable(opened.CurrentTable()));
    EXPECT_EQ(Tables.Text, users);
    // The user can make one of that name, or choose the present one.
    opened.AddToleranceTable("Pump", {UserRow("Pump")}, UnitSystem::Metric);
    ASSERT_TRUE(opened.TrySetTableByName("Pump"));
    EXPECT_EQ(opened.OffsetGrade(0.3), -1);
    EXPECT_TRUE(opened.DeleteToleranceTable("Pump"));
    Tables.Text = users;
  }
  // A built-in table is always the present one.
  ShaftTolerancesSO builtIn = stored;
  builtIn.TableName = "KAVREL";
  Manager.UseMeasurementTable(builtIn);
  EXPECT_TRUE(Manager.CurrentTable()->IsStandardTable);
}

TEST_F(ShaftTolerances, DeletingATableChangesTheGradingOnlyWhereItWasInUse) {
  SimpleShaftToleranceManager other(Tables);
  for (auto* const manager : {&Manager, &other}) manager->SetCouplingType(TrainItemType::ShortFlex);
  Manager.AddToleranceTable("Mine", {UserRow("mine")}, UnitSystem::Metric);
  other.LoadUserTables();
  ASSERT_TRUE(other.TrySetTableByName("Mine"));
  Choose(TrainItemType::ShortFlex, ShaftDefaultToleranceTables::AnsiName);
  Manager.DeleteToleranceTable("Mine");
  EXPECT_EQ(Manager.CurrentTable()->Name, ShaftDefaultToleranceTables::AnsiName);
  other.LoadUserTables();
  EXPECT_EQ(other.CurrentTable()->Name, "Mine");
  EXPECT_EQ(other.FilteredTables().back(), other.CurrentTable());
  EXPECT_EQ(SimpleShaftToleranceManager(Tables).ToleranceTableNames().size(), 5);
}

TEST_F(ShaftTolerances, RefusesTablesThatCannotGrade) {
  Manager.SetCouplingType(TrainItemType::ShortFlex);
  auto imperial = UserRow("inch");
  imperial.UnitSystem = UnitSystem::Imperial;
  auto ascending = UserRow("ascending");
  ascending.Angle.Limits = {0.001, 0.002};
  auto endless = UserRow("endless");
  endless.Offset.Limits = {HUGE_VAL, 0.1};
  auto sameName = UserRow("a");
  sameName.Limit = 1000;
  for (auto const& rows : std::vector<std::vector<OffsetAngleTolerance>>{
           {UserRow("a"), UserRow("b")}, {UserRow("a"), sameName}, {imperial}, {ascending}, {endless}}) {
    EXPECT_THROW(Manager.AddToleranceTable("New", rows, UnitSystem::Metric), std::invalid_argument);
  }
  EXPECT_EQ(Manager.ToleranceTableNames().size(), 5);

  // Stored by earlier versions, or damaged.
  std::vector<ShaftTolerancesSO> stored(3);
  stored[0].TableName = "Short_Flex_Standard";
  stored[1].Tolerances = {ascending};
  stored[2].TableName = "Good";
  Tables.Save(stored);
  EXPECT_EQ(SimpleShaftToleranceManager(Tables).ToleranceTableNames().mid(5), QStringList("Good"));
}

TEST(ShaftTolerancesSO, KeepsTheFormOfMeasurementFiles) {
  auto const& table = ShaftDefaultToleranceTables::All().front();
  QByteArray const text = ToXml(ShaftTolerancesSO(table.get(), true));
  auto const stored = FromXml<ShaftTolerancesSO>(text);
  EXPECT_TRUE(stored.Enabled);
  EXPECT_EQ(stored.ToModel()->ByRPM(50).Name, "sfs-3000-4000");
  EXPECT_EQ(stored.Tolerances.back().Limit, HUGE_VAL);

  auto const old = FromXml<ShaftTolerancesSO>(QByteArray(
      R"(<T TableName="Old" UnitSystem="Imperial" Enabled="false"><Tolerance Name="a" UnitSystem="Imperial" Limit="-1">
         <Offset><Limits>0.2, 0.1</Limits></Offset><Angle><Limits>NaN, NaN</Limits></Angle></Tolerance></T>)"));
  ASSERT_EQ(old.Tolerances.size(), 1u);
  EXPECT_EQ(old.Tolerances[0].Limit, HUGE_VAL);
  EXPECT_THAT(old.Tolerances[0].Offset.Limits, ElementsAre(0.2, 0.1));
  EXPECT_EQ(old.CouplingType, TrainItemType::NoMachine);
}

}  // namespace
}  // namespace Kavrel::Orvo
