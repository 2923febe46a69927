#pragma once

#include "gui/framework/MenuItemBase.h"
#include "gui/framework/ObjectListModel.h"
#include "gui/framework/display/UnitText.h"
#include "gui/framework/frame/LayoutRootViewModel.h"

namespace Kavrel::Orvo {

// One entry of a side menu. While it is selected, its own view is in the other sidebar. It keeps no data: it loads its
// value in OnEnter, and passes on each change at once. The title is the key of its text.
class SideMenuItemBase : public MenuItemBase {
  Q_OBJECT
  FOR_VIEWS
  // The current value or state, as the menu shows it; may be empty.
  Q_PROPERTY(QString Description READ Description NOTIFY DescriptionChanged)
  NOTIFIED(bool, IsSelected)

 public:
  explicit SideMenuItemBase(QString componentName = {}, QString icon = {}, QString title = {},
                            std::function<QString()> descriptionCallback = {})
      : MenuItemBase(std::move(componentName), std::move(icon), std::move(title)),
        m_DescriptionCallback(std::move(descriptionCallback)) {}

  virtual QString Description() const { return m_DescriptionCallback ? m_DescriptionCallback() : QString(); }
  // Call it whenever the text may have changed.
  void RefreshDescription() { NotifyPropertyChanged("Description"); }

  Q_SIGNAL void DescriptionChanged();

 private:
  std::function<QString()> m_DescriptionCallback;
};

// What the other sidebar shows: the selected item.
class SideMenuItemContainerVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Dialogs/SideMenuItemContainer.qml")
  Q_PROPERTY(Kavrel::Orvo::SideMenuItemBase* MenuItem READ MenuItem NOTIFY MenuItemChanged)
  Q_PROPERTY(Kavrel::Orvo::Command* CloseCommand MEMBER m_CloseCommand CONSTANT)

 public:
  explicit SideMenuItemContainerVM(Command& closeCommand) : m_CloseCommand(&closeCommand) {}

  SideMenuItemBase* MenuItem() const { return m_MenuItem; }
  // Calls OnExit of the old item and OnEnter of the new one.
  void SetMenuItem(SideMenuItemBase* item);

  Q_SIGNAL void MenuItemChanged();

 private:
  Command* m_CloseCommand;
  QPointer<SideMenuItemBase> m_MenuItem;
};

// A list of settings or actions in the left sidebar; the selected one is shown in the right one.
class SidebarMenuVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Dialogs/SidebarMenu.qml")
  // The key of its heading.
  NOTIFIED(QString, Title)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* MenuItems READ GetMenuItems CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::SideMenuItemContainerVM* ItemContainer READ GetItemContainer CONSTANT)
  COMMAND(CloseCommand, [this] { CloseCallback(); })
  COMMAND(SelectCommand, [this](QVariant const& item) { Select(item.value<SideMenuItemBase*>()); })

 public:
  // The descriptions follow the user's units and language.
  SidebarMenuVM(UnitText& units, std::function<void()> closeCallback);

  template <std::derived_from<SideMenuItemBase> T>
  T& AddItem(std::unique_ptr<T> item) {
    return static_cast<T&>(MenuItems.Add(std::move(item)));
  }
  // Opens both sidebars, with the first item selected and the current values.
  void OpenIn(LayoutRootViewModel& root);
  void Select(SideMenuItemBase* item);
  void SelectFirst() { Select(MenuItems.At(0)); }

  void OnEnter() override;
  void OnExit() override;

  ObjectListModel<SideMenuItemBase> MenuItems;
  SideMenuItemContainerVM ItemContainer{*CloseCommand()};
  std::function<void()> CloseCallback;

 private:
  ObjectListModelBase* GetMenuItems() { return &MenuItems; }
  SideMenuItemContainerVM* GetItemContainer() { return &ItemContainer; }
};

}  // namespace Kavrel::Orvo
