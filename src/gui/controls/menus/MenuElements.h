#pragma once

#include <QPointer>
#include <QQuickItem>

#include "gui/controls/menus/MenuItemVM.h"

namespace Kavrel::Orvo {

// What a page adds to the main menu while it is shown. It has no look of its own; the menu draws the entry.
class MenuElement : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Take a MenuCommand or a MenuCheckbox")
  // The entry's key, after those of the entries that it is in: "file/share".
  Q_PROPERTY(QString item MEMBER m_Item NOTIFY Changed)
  Q_PROPERTY(int sortPriority MEMBER m_SortPriority NOTIFY Changed)
  // Defaults to the text of the key.
  Q_PROPERTY(QString text MEMBER m_Text NOTIFY Changed)
  Q_PROPERTY(QString icon MEMBER m_Icon NOTIFY Changed)

 public:
  ~MenuElement() override { Remove(); }

  // The menu entry; null unless the page is shown and the parent entry exists.
  MenuItemVM* VM() const { return m_VM; }

  Q_SIGNAL void Changed();

 protected:
  explicit MenuElement(QQuickItem* parent);
  void componentComplete() override;
  void itemChange(ItemChange change, ItemChangeData const& data) override;

  virtual std::unique_ptr<MenuItemVM> MakeItem(QString const& key, int sortPriority) = 0;
  // Brings the entry up to date.
  virtual void Update();

 private:
  void Place();
  void Remove();

  QString m_Item;
  int m_SortPriority = 0;
  QString m_Text;
  QString m_Icon;
  QPointer<MenuItemVM> m_VM;
  Subscription m_ItemAdded;
};

// Runs a command; without one it is a sub-menu for others.
class MenuCommand : public MenuElement {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Kavrel::Orvo::Command* command MEMBER m_Command NOTIFY Changed)
  Q_PROPERTY(QVariant parameter MEMBER m_Parameter NOTIFY Changed)

 public:
  explicit MenuCommand(QQuickItem* parent = nullptr) : MenuElement(parent) {}

 protected:
  std::unique_ptr<MenuItemVM> MakeItem(QString const& key, int sortPriority) override;
  void Update() override;

 private:
  Command* m_Command = nullptr;
  QVariant m_Parameter;
};

// Switches something: checked: vm.X; onToggled: checked => vm.X = checked
class MenuCheckbox : public MenuElement {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool checked MEMBER m_IsChecked NOTIFY Changed)

 public:
  explicit MenuCheckbox(QQuickItem* parent = nullptr) : MenuElement(parent) {}

  Q_SIGNAL void toggled(bool checked);

 protected:
  std::unique_ptr<MenuItemVM> MakeItem(QString const& key, int sortPriority) override;
  void Update() override;

 private:
  bool m_IsChecked = false;
  Subscription m_Toggled;
};

}  // namespace Kavrel::Orvo
