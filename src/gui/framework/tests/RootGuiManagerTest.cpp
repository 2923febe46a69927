#include "gui/framework/elements/RootGuiManager.h"

#include "gui/framework/tests/FrameFixture.h"

namespace Kavrel::Orvo {
namespace {

class RootGuiManagerTest : public FrameFixture {
 protected:
  QString NameAt(QString const& path) {
    GuiManager const* const node = m_Frame.Elements.FindWithPath(path);
    return node && node->ManagedComponent() ? node->ManagedComponent()->objectName() : "none";
  }
  QStringList KeysBelow(QString const& path) {
    QStringList keys;
    for (GuiManager const* const node : m_Frame.Elements.ElementsWithPath(path)) keys << node->Key();
    return keys;
  }
};

TEST_F(RootGuiManagerTest, FindsElementsByPathInWhateverOrderTheyWereAdded) {
  // Children appear before their parents, and the sidebar before the root that it names.
  auto const sidebar = Show(R"(Item { objectName: "sidebar"; GM.path: "root/Right Sidebar" })");
  auto const keypad = Show(R"(Item { objectName: "keypad"; GM.path: "root/rightsidebar/keypad" })");
  EXPECT_EQ(NameAt("root/rightsidebar"), "none");
  auto const root = Show(R"(Item { objectName: "root"; GM.path: "root"
      Item { Item { objectName: "page"; GM.path: "./page"; Item { objectName: "title"; GM.path: "./title" } } } })");

  EXPECT_EQ(NameAt("root"), "root");
  EXPECT_EQ(NameAt("root/rightsidebar"), "sidebar");
  EXPECT_EQ(NameAt("root/rightsidebar/keypad"), "keypad");
  EXPECT_EQ(NameAt("root/page/title"), "title");
  EXPECT_EQ(m_Frame.Elements.FindElementWithPath(Named(root, "title"), "./title"), Named(root, "title"));
  for (QString const path : {"", "root/./x", "root/nothing", "root/rightsidebar/x", "root?"}) {
    EXPECT_EQ(NameAt(path), "none") << path.toStdString();
  }
}

TEST_F(RootGuiManagerTest, AnElementCanNameTheTypeOfTheOneAbove) {
  auto const root = Show(R"(FocusScope { GM.path: "root"
      Card { GM.path: "./card"
        Flickable { GM.path: "./list"
          Item { objectName: "near"; GM.path: "./near" }
          Item { objectName: "card"; GM.path: "./x"; GM.parentType: "Card" }
          Item { objectName: "root"; GM.path: "./y"; GM.parentType: "FocusScope" }
          Item { objectName: "other"; GM.path: "./z"; GM.parentType: "NoSuchType" } } } })");
  for (auto const& [path, name] : {std::pair("root/card/list/near", "near"),
                                   {"root/card/x", "card"},
                                   {"root/y", "root"},
                                   {"root/card/list/z", "other"}}) {
    EXPECT_EQ(NameAt(path), name) << path;
  }
}

TEST_F(RootGuiManagerTest, RemovingAnElementUnregistersItsSubtree) {
  auto const root = Show(R"(Item { GM.path: "root" })");
  auto page = Show(R"(Item { objectName: "page"; GM.path: "root/page"; Item { objectName: "x"; GM.path: "./x" } })");
  page->setParentItem(nullptr);
  EXPECT_EQ(KeysBelow("root"), QStringList());
  page->setParentItem(m_Window.contentItem());
  EXPECT_EQ(NameAt("root/page/x"), "x");
  page.reset();
  EXPECT_EQ(KeysBelow("root"), QStringList());
}

TEST_F(RootGuiManagerTest, NumbersElementsThatShareAPath) {
  auto const root = Show(R"(Item { GM.path: "root" })");
  auto const first = Show(R"(Item { objectName: "old"; GM.path: "root/item"; Item { GM.path: "./a" } })");
  auto second = Show(R"(Item { objectName: "new"; GM.path: "root/item" })");
  auto const third = Show(R"(Item { GM.path: "root/item"; Item { objectName: "b"; GM.path: "./b" } })");
  EXPECT_EQ(KeysBelow("root"), QStringList({"item", "item$1", "item$2"}));
  EXPECT_EQ(NameAt("root/item"), "new");
  EXPECT_EQ(NameAt("root/item/b"), "b");

  second.reset();
  auto const fourth = Show(R"(Item { GM.path: "root/item" })");
  EXPECT_EQ(KeysBelow("root"), QStringList({"item", "item$2", "item$3"}));
  m_Frame.Elements.RemoveWithPath("root/item$2");
  EXPECT_EQ(KeysBelow("root"), QStringList({"item", "item$3"}));
}

TEST_F(RootGuiManagerTest, ADialogIsFoundWhileTheLastOneOfItsKindFades) {
  char const* const dialog = R"(Item { GM.path: "dialog"; Item { objectName: "field"; GM.path: "dialog/field" } })";
  auto old = Show(dialog);
  auto const next = Show(dialog);
  old.reset();
  EXPECT_EQ(NameAt("dialog/field"), "field");
}

TEST_F(RootGuiManagerTest, ForgetsADestroyedElementWithoutAParent) {
  Show(R"(Item { GM.path: "root/lost" })").reset();
  auto const root = Show(R"(Item { GM.path: "root" })");
  EXPECT_EQ(KeysBelow("root"), QStringList());
}

}  // namespace
}  // namespace Kavrel::Orvo
