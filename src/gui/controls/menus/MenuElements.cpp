#include "gui/controls/menus/MenuElements.h"

#include "gui/framework/frame/LayoutRootViewModel.h"
#include "gui/framework/look/EngineSingleton.h"

namespace Kavrel::Orvo {

MenuElement::MenuElement(QQuickItem* parent) : QQuickItem(parent) {
  connect(this, &MenuElement::Changed, this, [this] { Update(); });
}

void MenuElement::componentComplete() {
  QQuickItem::componentComplete();
  Place();
}

void MenuElement::itemChange(ItemChange change, ItemChangeData const& data) {
  QQuickItem::itemChange(change, data);
  if (change == ItemSceneChange || change == ItemVisibleHasChanged) Place();
  if (change == ItemEnabledHasChanged) Update();
}

void MenuElement::Place() {
  bool const isShown = isComponentComplete() && window() && isVisible() && !m_Item.isEmpty();
  if (!isShown) return Remove();
  if (m_VM && m_VM->GetRootItem()) return;
  auto* const menu = qobject_cast<RootMenuVM*>(Provided<LayoutRootViewModel>(qmlEngine(this))->MenuVM());
  if (!menu) return;
  // The parent entry may be added later.
  if (!m_ItemAdded) m_ItemAdded = menu->ItemAdded.Subscribe([this] { Place(); });
  QStringList path = m_Item.split('/');
  QString const key = path.takeLast();
  MenuItemVM* parent = menu;
  for (QString const& name : path) parent = parent ? parent->Child(name) : nullptr;
  if (!parent) return;
  m_VM = parent->AddItem(MakeItem(key, m_SortPriority));
  if (!m_VM) return;  // another page owns the entry
  Update();
  menu->ItemAdded();
}

void MenuElement::Remove() {
  if (m_VM && m_VM->ParentItem()) m_VM->ParentItem()->RemoveItem(*m_VM);
  m_VM = nullptr;
}

void MenuElement::Update() {
  if (!m_VM) return;
  m_VM->SetCaption(m_Text.isEmpty() ? m_VM->Key() : m_Text);
  m_VM->SetIconResourceKey(m_Icon);
  m_VM->SetIsEnabled(isEnabled());
}

std::unique_ptr<MenuItemVM> MenuCommand::MakeItem(QString const& key, int sortPriority) {
  return std::make_unique<MenuItemVM>(key, sortPriority);
}

void MenuCommand::Update() {
  MenuElement::Update();
  if (!VM()) return;
  VM()->SetItemCommand(m_Command);
  VM()->SetItemCommandParameter(m_Parameter);
}

std::unique_ptr<MenuItemVM> MenuCheckbox::MakeItem(QString const& key, int sortPriority) {
  auto item = std::make_unique<MenuItemCheckboxVM>(key, sortPriority);
  m_Toggled = item->Toggled.Subscribe([this](bool isChecked) { Q_EMIT toggled(isChecked); });
  return item;
}

void MenuCheckbox::Update() {
  MenuElement::Update();
  if (auto* const item = qobject_cast<MenuItemCheckboxVM*>(VM())) item->SetIsChecked(m_IsChecked);
}

}  // namespace Kavrel::Orvo
