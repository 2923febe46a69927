#include <gtest/gtest.h>

#include <cmath>

#include "calculations/geometry/PulvoCalc.h"
#include "calculations/tolerances/PulvoToleranceManager.h"

namespace Kavrel::Orvo {
namespace {

TEST(PulvoCalc, CalculatesAnglesAndOffset) {
  struct Case {
    double Psd1, Psd2, Psd3;
    bool IsLeft;
    double Movable, Stationary;
    double Horizontal, Vertical, Offset;
  } const cases[] = {
      {0, 0, 0, true, 0, 0, 0, 0, 0},
      {0, 0.4, 0.4, true, 0, 0, 0.01, 0, 0.4},
      {0, 0.4, 0.4, false, 0, 0, 0.01, 0, 0.4},
      {0, 0.2, -0.2, true, 0, 0, 0, 0.01, 0.2},
      {0, 0.2, -0.2, false, 0, 0, 0, -0.01, 0.2},
      {0, 0.4, 0.4, true, 1, 3, 0.01, 0, 2.4},
      {0, 0.4, 0.4, true, NAN, 3, 0.01, 0, 3.4},
      {0, 1e6, 0.4, true, 0, 0, NAN, NAN, NAN},
      {0, NAN, 0.4, true, 0, 0, NAN, NAN, NAN},
  };
  for (auto const& c : cases) {
    PulvoCalc calc;
    calc.MovableIsLeftOfStationary = c.IsLeft;
    calc.SetDiscThickness(c.Movable, c.Stationary);
    calc.SetPSDValues(c.Psd1, c.Psd2, c.Psd3);
    if (std::isnan(c.Offset)) {
      EXPECT_TRUE(std::isnan(calc.HorizontalAngle()) && std::isnan(calc.VerticalAngle()) && std::isnan(calc.Offset()));
      EXPECT_THROW(calc.GetPSDValues(), NoValuesException);
      continue;
    }
    EXPECT_NEAR(calc.HorizontalAngle(), c.Horizontal, 1e-15);
    EXPECT_NEAR(calc.VerticalAngle(), c.Vertical, 1e-15);
    EXPECT_NEAR(calc.Offset(), c.Offset, 1e-15);
    EXPECT_EQ(calc.GetPSDValues()[1], c.Psd2);
  }
}

TEST(PulvoCalc, CorrectsOnlyTheFootThatMustBeLowered) {
  PulvoCalc calc;
  calc.SetPSDValues(0, 0.2, -0.2);
  EXPECT_FALSE(calc.AdjustFoot1());
  EXPECT_TRUE(std::isnan(calc.VerticalAdjustmentFoot1()) && std::isnan(calc.VerticalAdjustmentFoot2()));
  calc.DistanceFeets = 500;
  EXPECT_TRUE(calc.AdjustFoot1());
  EXPECT_NEAR(calc.VerticalAdjustmentFoot1(), -5, 1e-12);
  EXPECT_TRUE(std::isnan(calc.VerticalAdjustmentFoot2()) && std::isnan(calc.HorizontalAdjustmentFoot2()));
  calc.SetPSDValues(0, -0.2, 0.2);
  EXPECT_FALSE(calc.AdjustFoot1());
  EXPECT_NEAR(calc.VerticalAdjustmentFoot2(), -5, 1e-12);
  calc.Reset();
  EXPECT_TRUE(std::isnan(calc.Offset()) && !calc.HaveRequiredDistances());
}

TEST(PulvoToleranceTable, HasARowForEachLevel) {
  auto const& standard = *PulvoToleranceTable::DefaultMetric();
  EXPECT_EQ(standard.ByLevel(4).Name, "level-4");
  EXPECT_EQ(standard.ByLevel(12).Name, "level-9");
  EXPECT_NEAR(standard.ByLevel(9).Angle.Item(0), 3.14159265359 / 180, 1e-12);

  PulvoToleranceTable table("mine", UnitSystem::Metric);
  auto const message = [](auto&& action) -> std::string {
    try {
      action();
      return "";
    } catch (std::invalid_argument const& error) {
      return error.what();
    }
  };
  table.Add(2, PulvoToleranceTable::Row("a", 0.1));
  auto imperial = PulvoToleranceTable::Row("b", 0.1);
  imperial.UnitSystem = UnitSystem::Imperial;
  EXPECT_EQ(message([&] { table.Add(2, imperial); }), "Tolerance table mine already contains an entry for Level 2");
  EXPECT_EQ(message([&] { table.Add(3, imperial); }),
            "Tolerance b does not have the same UnitSystem as its table mine");
  EXPECT_EQ(message([&] { table.Add(3, PulvoToleranceTable::Row("a", 0.2)); }),
            "Attempting to add duplicate entry with name a");
  EXPECT_EQ(message([&] { table.ByLevel(-1); }), "The level -1 does not match any tolerance!");
}

TEST(PulvoToleranceManager, GradesAngles) {
  PulvoToleranceManager manager;
  std::vector<QString> changed;
  auto const subscription = manager.SubscribePropertyChanged([&](auto&, auto name) { changed.push_back(name); });
  EXPECT_EQ(manager.AngleGrade(0), -2);
  EXPECT_TRUE(manager.TrySetTableByName("Kavrel"));
  manager.SetEnabled(true);
  EXPECT_EQ(manager.AngleGrade(0.0017), 1);
  EXPECT_EQ(manager.AngleGrade(-0.0018), -1);
  EXPECT_EQ(manager.OffsetGrade(100), -2);
  manager.SetLevel(1);
  EXPECT_EQ(manager.AngleGrade(-0.0018), 1);

  changed.clear();
  manager.SetLevel(-3);
  EXPECT_EQ(manager.Level(), 1);
  EXPECT_EQ(changed, std::vector<QString>{"Level"});

  auto const custom = manager.AddCustomTolerance(0.002);
  EXPECT_EQ(custom->Name, "custom_0.002");
  EXPECT_EQ(custom->ByLevel(7).Angle.Item(0), 0.002);
  EXPECT_EQ(manager.FilteredTables().size(), 2u);
  EXPECT_EQ(changed.back(), "FilteredTables");

  manager.SetCurrentTable(std::make_shared<PulvoToleranceTable>("no rows", UnitSystem::Metric));
  EXPECT_EQ(manager.AngleGrade(0), -2);
}

}  // namespace
}  // namespace Kavrel::Orvo
