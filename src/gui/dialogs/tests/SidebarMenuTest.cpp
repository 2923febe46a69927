/*
 * Tests a sidebar menu whose three items edit plain fields of the fixture through reader and
 * writer functions. Entering the menu makes the items load their values with the readers, and an
 * edit goes out through a writer, which also counts it in m_Writes. Comparing that count with the
 * fields tells loading from editing.
 */
#include <gtest/gtest.h>

#include "gui/dialogs/sidebar/SideMenuItems.h"

namespace Kavrel::Orvo {
namespace {

class SidebarMenuTest : public testing::Test {
 protected:
  // Makes a writer that stores into the given field and counts the call. It holds a reference, so
  // the field must outlive the item.
  template <class T>
  std::function<void(T const&)> Keep(T& value) {
    return [this, &value](T const& changed) {
      value = changed;
      ++m_Writes;
    };
  }
  // The field is read at each call and not when the reader is made, so an item that loads again
  // gets the present value.
  template <class T>
  static std::function<T()> Read(T& value) {
    return [&value] { return value; };
  }

  TestLexicon m_Lexicon{{{"Unit_mm", "mm"}, {"Unit_mils", "mils"}}};
  UnitAndResolutionHandler m_Handler;
  UnitText m_Units{m_Handler, m_Lexicon};
  double m_Diameter = 12.5;
  QString m_Name = "Pump";
  bool m_ShowsGap = true;
  int m_Writes = 0;
  QStringList m_Lines;
  SidebarMenuVM m_Menu{m_Units, [this] { m_Lines << "closed"; }};

  // Members are initialized from top to bottom: the fields and the menu must stand above the
  // items, which the menu takes over and returns as references.
  DoubleInputVM& m_DiameterItem = m_Menu.AddItem(
      std::make_unique<DoubleInputVM>(m_Units, Keep(m_Diameter), Read(m_Diameter), Quantity::Length,
                                      Classification::Small, "diameter", "Icon.Diameter", "Diameter", "EnterDiameter"));
  SidebarToggleVM& m_GapItem = m_Menu.AddItem(
      std::make_unique<SidebarToggleVM>(Keep(m_ShowsGap), Read(m_ShowsGap), "gap", "Icon.Diameter", "ShowGap"));
  RadioButtonInputVM& m_NameItem = m_Menu.AddItem(std::make_unique<RadioButtonInputVM>(
      Keep(m_Name), Read(m_Name), QStringList{"Pump", "Motor"}, "name", "Icon.Edit", "Name", "ChooseName"));
};

TEST_F(SidebarMenuTest, ShowsOneSelectedItemBesideTheList) {
  m_Menu.SelectFirst();
  EXPECT_EQ(m_Menu.ItemContainer.MenuItem(), &m_DiameterItem);
  m_Menu.SelectCommand()->Execute(QVariant::fromValue<SideMenuItemBase*>(&m_NameItem));
  EXPECT_EQ(m_Menu.ItemContainer.MenuItem(), &m_NameItem);
  EXPECT_FALSE(m_DiameterItem.IsSelected());
  EXPECT_TRUE(m_NameItem.IsSelected());
  m_Menu.CloseCommand()->Execute();
  EXPECT_EQ(m_Lines, QStringList("closed"));
}

TEST_F(SidebarMenuTest, OpeningAMenuLoadsItsValuesAndWritesNone) {
  m_Menu.OnEnter();
  m_Menu.SelectFirst();
  EXPECT_EQ(m_DiameterItem.Number(), 12.5);
  EXPECT_TRUE(m_GapItem.IsChecked());
  EXPECT_EQ(m_NameItem.Input(), "Pump");
  EXPECT_EQ(m_Writes, 0);

  m_DiameterItem.SetNumber(20);
  m_DiameterItem.SetNumber(20);
  m_GapItem.ToggleCommand()->Execute();
  m_NameItem.SetInput("Motor");
  // The second 20 changes nothing and is not written, so the number, the toggle and the name make
  // 3 writes.
  EXPECT_EQ(m_Writes, 3);
  EXPECT_EQ(m_Diameter, 20);
  EXPECT_FALSE(m_ShowsGap);
  EXPECT_EQ(m_Name, "Motor");

  // The field changes without the item. Disabling the item makes it read the field again, and that
  // must not count as a write.
  m_ShowsGap = true;
  m_GapItem.SetIsEnabled(false);
  EXPECT_TRUE(m_GapItem.IsChecked());
  EXPECT_EQ(m_Writes, 3);
}

TEST_F(SidebarMenuTest, ShowsThePresentValuesEachTimeItOpens) {
  FrameLoop frames{Clock()};
  Sizes const sizes(nullptr);
  LayoutRootViewModel root(m_Lexicon, frames, sizes);
  m_Menu.OpenIn(root);
  EXPECT_EQ(m_DiameterItem.Number(), 12.5);
  EXPECT_TRUE(root.LeftSideVM().IsOpen() && root.RightSideVM().IsOpen());
  root.CloseSidebar(LayoutRootViewModel::Left);
  root.CloseSidebar(LayoutRootViewModel::Right);
  m_Diameter = 80;  // changed on the page
  m_Menu.OpenIn(root);
  EXPECT_EQ(m_DiameterItem.Number(), 80);
}

TEST_F(SidebarMenuTest, ShowsWhatTheModelMakesOfANumber) {
  // The writer stores at most 100. The item must read the field back after writing, or it would go
  // on showing the 120 that was entered.
  DoubleInputVM item(
      m_Units, [this](double value) { m_Diameter = std::min(value, 100.0); }, Read(m_Diameter), Quantity::Length,
      Classification::Small, "diameter", "Icon.Diameter", "Diameter", "EnterDiameter");
  item.SetNumber(120);
  EXPECT_EQ(item.Number(), 100);
}

TEST_F(SidebarMenuTest, DescribesValuesInTheUnitsOfTheUser) {
  int changes = 0;
  QObject::connect(&m_DiameterItem, &SideMenuItemBase::DescriptionChanged, [&] { ++changes; });
  EXPECT_EQ(m_DiameterItem.Description(), "");
  m_Menu.OnEnter();
  EXPECT_EQ(m_DiameterItem.Description(), "12.5 mm");
  m_Handler.SetCurrentUnitSystem(UnitSystem::Imperial);
  // A mil is 0.0254 mm, so 12.5 mm are 492.1 mils, shown without decimals.
  EXPECT_EQ(m_DiameterItem.Description(), "492 mils");
  // One change came from loading the value and one from the new unit.
  EXPECT_EQ(changes, 2);

  m_Name = "Fan";
  m_Menu.OnEnter();
  // Fan is not one of the options, Pump and Motor, so there is nothing to describe.
  EXPECT_EQ(m_NameItem.Description(), "");
}

}  // namespace
}  // namespace Kavrel::Orvo
