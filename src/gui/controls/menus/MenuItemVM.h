#pragma once

#include "gui/framework/ObjectListModel.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

class RootMenuVM;

// An entry of the main menu: a sub-menu, or a button that closes the menu and then runs its command.
class MenuItemVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Controls/MenuItem.qml")
  NOTIFIED(QString, Caption)
  NOTIFIED(QString, IconResourceKey)
  NOTIFIED(Kavrel::Orvo::Command*, ItemCommand)
  NOTIFIED(QVariant, ItemCommandParameter)
  NOTIFIED(bool, IsEnabled, true)
  Q_PROPERTY(bool IsOpen READ IsOpen WRITE SetIsOpen NOTIFY IsOpenChanged)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Items READ GetItems CONSTANT)
  Q_PROPERTY(bool HasSubItems READ HasSubItems NOTIFY HasSubItemsChanged)
  Q_PROPERTY(bool BelongsToSubmenu READ BelongsToSubmenu CONSTANT)

 public:
  // Of the children of one parent, the smaller priority comes first.
  explicit MenuItemVM(QString key, int sortPriority = 0);

  QString const& Key() const { return m_Key; }
  MenuItemVM* ParentItem() const { return m_ParentItem; }
  // Null for an entry that is not in a menu.
  RootMenuVM* GetRootItem();
  bool BelongsToSubmenu() const { return m_ParentItem && m_ParentItem->m_ParentItem; }

  // Returns null when there is already a child with that key.
  MenuItemVM* AddItem(std::unique_ptr<MenuItemVM> item);
  void RemoveItem(MenuItemVM& item);
  void RemoveAllItems();
  MenuItemVM* Child(QStringView key) const;
  // At any depth below this entry.
  bool Contains(MenuItemVM const& item) const;
  ObjectListModel<MenuItemVM> const& Items() const { return m_Items; }
  bool HasSubItems() const { return m_Items.Count() > 0; }

  // Opening a sub-menu closes those beside it; opening an entry without children activates it.
  bool IsOpen() const { return m_IsOpen; }
  virtual void SetIsOpen(bool isOpen);

  Q_SIGNAL void IsOpenChanged();
  Q_SIGNAL void HasSubItemsChanged();

 protected:
  virtual void Activate();

 private:
  ObjectListModelBase* GetItems() { return &m_Items; }
  void CloseAllBut(MenuItemVM const& kept);

  QString const m_Key;
  int const m_SortPriority;
  MenuItemVM* m_ParentItem = nullptr;
  ObjectListModel<MenuItemVM> m_Items;
  Subscription m_ItemsChanged;
  bool m_IsOpen = false;
};

// The menu itself. Each time it is open, one entry can be activated.
class RootMenuVM : public MenuItemVM {
  Q_OBJECT
  VIEW("Orvo/Controls/HamburgerMenu.qml")

 public:
  RootMenuVM() : MenuItemVM("TopLevelMenu") {}

  void SetIsOpen(bool isOpen) override;
  void PerformActionAndCloseMenu(std::function<void()> const& action);

  Event<> ItemAdded;  // by a page, anywhere in the menu

 protected:
  void Activate() override {}

 private:
  bool m_IsClosingAfterActivation = false;
};

// An entry that is on or off.
class MenuItemCheckboxVM : public MenuItemVM {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED(bool, IsChecked)

 public:
  using MenuItemVM::MenuItemVM;

  Event<bool> Toggled;  // by the user

 protected:
  void Activate() override;
};

}  // namespace Kavrel::Orvo
