/*
 * Keeps one current focus for the application, beside Qt Quick's own, and the chain of elements
 * that Next steps through. Elements with a Focus join their group when they load and leave it when
 * they unload. A change starts in SetCurrentFocus or, through activeFocusChanged, in
 * OnFocusGained, which also makes the group the chain. SetCurrentFocus updates both elements
 * before it raises FocusChanged and notifies the responders, the losing side first.
 */
#include "gui/framework/focus/FocusManager.h"

#include <algorithm>

#include "foundation/Log.h"
#include "gui/framework/elements/VisualTree.h"
#include "gui/framework/look/EngineSingleton.h"

namespace Kavrel::Orvo {

static int GetPrio(QQuickItem* element) {
  auto const hasPriority = [](QQuickItem const* one) { return Focus::Of(one) && Focus::Of(one)->HasPriority(); };
  // A priority that was set to 0 counts too, and hides that of an ancestor.
  QQuickItem const* const holder = hasPriority(element) ? element : VisualTree::FindAncestor(element, hasPriority);
  return holder ? Focus::Of(holder)->Priority() : 0;
}

// Notifies the element itself, and the responder attached to it.
static void Notify(QQuickItem* element, FocusChangedEventArgs const& args,
                   void (IFocusResponder::*event)(FocusChangedEventArgs const&)) {
  // Held weakly, as the element's own handler may destroy the element and its Focus with it.
  QPointer<Focus> const focus = Focus::Of(element);
  if (auto* const own = dynamic_cast<IFocusResponder*>(element)) (own->*event)(args);
  if (auto* const attached = focus ? dynamic_cast<IFocusResponder*>(focus->Responder()) : nullptr) {
    (attached->*event)(args);
  }
}

FocusManager* FocusManager::create(QQmlEngine* engine, QJSEngine*) { return Provided<FocusManager>(engine); }

void FocusManager::SetCurrentFocus(QQuickItem* element) {
  if (element == m_CurrentFocus) return;
  QPointer<QQuickItem> const previous = m_CurrentFocus;
  QPointer<QQuickItem> const current = element;
  m_PreviousFocus = previous;
  // Must be set before forceActiveFocus, which can come back here through OnFocusGained; the
  // comparison at the top then ends that second call.
  m_CurrentFocus = current;
  if (previous) {
    previous->setFocus(false);
    if (Focus* const focus = Focus::Of(previous)) focus->SetHasFocus(false);
  }
  if (current) {
    Focus* const focus = Focus::Of(current);
    m_CurrentFocusGroup = focus ? focus->Group() : QString();
    current->forceActiveFocus();
    if (focus) focus->SetHasFocus(true);
  }
  FocusChanged({previous, current});
  if (previous) Notify(previous, {previous, current}, &IFocusResponder::OnLostFocus);
  if (current) Notify(current, {previous, current}, &IFocusResponder::OnGotFocus);
}

void FocusManager::Next(Test const& test) {
  QQuickItem* const start = m_CurrentFocus;
  if (!start || !start->isEnabled()) return;
  QList<QQuickItem*> chain = GetFocusables();
  auto const position = std::ranges::find(chain, start);
  if (position == chain.end()) {
    Log::Error("FocusHandler", u"Element: {0} is not included as a Focusable item.", start->objectName());
    return;
  }
  // Puts the start last: a, b, c, d with the focus on b becomes c, d, a, b. The search below thus
  // ends at the start at the latest, and the focus stays where it is if no other element passes.
  std::rotate(chain.begin(), position + 1, chain.end());
  SetCurrentFocus(*std::ranges::find_if(chain, [&](QQuickItem* one) { return one == start || test(one); }));
}

bool FocusManager::HasNext() const {
  QList<QQuickItem*> const chain = GetFocusables();
  auto const current = std::ranges::find(chain, m_CurrentFocus.data());
  return current != chain.end() && std::any_of(current + 1, chain.end(), CanBeUsed);
}

QList<QQuickItem*> FocusManager::GetFocusables() const {
  QList<QQuickItem*> chain = m_Focusables;
  // Priorities 2, 0, 1, 0 of a, b, c, d give b, d, c, a. Only the copy is sorted, so m_Focusables
  // keeps the order of joining.
  std::ranges::stable_sort(chain, {}, GetPrio);
  return chain;
}

void FocusManager::Refresh() {
  Focus const* const focus = Focus::Of(m_CurrentFocus);
  if (auto* const responder = focus ? dynamic_cast<IFocusResponder*>(focus->Responder()) : nullptr) {
    responder->OnGotFocus({m_PreviousFocus, m_CurrentFocus});
  }
}

void FocusManager::ClearAll() {
  // Comes first, since it sets m_PreviousFocus to the element that loses the focus.
  ClearFocus();
  m_PreviousFocus = nullptr;
  m_CurrentFocusGroup.clear();
  m_Groups.clear();
  m_Focusables.clear();
}

void FocusManager::Join(QQuickItem* element, QString const& group) {
  if (group.isEmpty() || m_Groups[group].contains(element)) return;
  m_Groups[group].append(element);
}

void FocusManager::Leave(QQuickItem* element) {
  // The lists hold plain pointers, which GetPrio follows, so an element must be out of all groups
  // and the chain before it is destroyed.
  m_Groups.removeIf([element](std::pair<QString const&, QList<QQuickItem*>&> group) {
    group.second.removeAll(element);
    return group.second.isEmpty();
  });
  m_Focusables.removeAll(element);
  if (m_CurrentFocus == element) ClearFocus();
}

void FocusManager::OnFocusGained(QQuickItem* element, QString const& group) {
  // The chain is a copy: an element that joins the group later is missing from it until the group
  // is activated again. It is set before the focus, so that those notified already see the new
  // chain.
  if (m_Groups.contains(group)) SetActiveFocusGroup(m_Groups[group]);
  SetCurrentFocus(element);
}

Focus::Focus(QObject* element) : AttachedToElement(element) {
  if (!Element()) return;
  connect(Element(), &QQuickItem::activeFocusChanged, this, [this] {
    // An element without a group can take Qt Quick's focus and leave the application's focus as it
    // is.
    if (Element()->hasActiveFocus() && !m_Group.isEmpty() && Manager()) Manager()->OnFocusGained(Element(), m_Group);
  });
}

Focus* Focus::Of(QQuickItem const* element) {
  return element ? static_cast<Focus*>(qmlAttachedPropertiesObject<Focus>(element, false)) : nullptr;
}

FocusManager* Focus::Manager() {
  QQmlEngine* const engine = m_Manager ? nullptr : qmlEngine(Element());
  if (engine) m_Manager = Provided<FocusManager>(engine);
  return m_Manager;
}

void Focus::SetGroup(QString const& group) {
  if (group == m_Group) return;
  if (IsLoaded() && Manager() && !m_Group.isEmpty()) Manager()->Leave(Element());
  m_Group = group;
  if (IsLoaded() && Manager()) Manager()->Join(Element(), m_Group);
  Q_EMIT Changed();
}

void Focus::SetPriority(int priority) {
  m_Priority = priority;
  Q_EMIT Changed();
}

void Focus::SetResponder(QObject* responder) {
  if (responder == m_Responder) return;
  m_Responder = responder;
  // The element already has the focus, so the new responder would otherwise miss OnGotFocus.
  if (m_HasFocus) Manager()->Refresh();
  Q_EMIT Changed();
}

void Focus::SetIsDefault(bool isDefault) {
  if (isDefault == m_IsDefault) return;
  m_IsDefault = isDefault;
  m_TakesFocusWhenLoaded = isDefault && !IsLoaded();
  if (isDefault && IsLoaded() && Manager()) Manager()->SetCurrentFocus(Element());
  Q_EMIT Changed();
}

void Focus::SetFinder(QObject* finder) {
  if (finder == m_Finder) return;
  m_Finder = finder;
  if (IsLoaded()) OfferResponders();
  Q_EMIT Changed();
}

// Pages look up their responders at once, so the view must be complete.
void Focus::OfferResponders() {
  auto* const asking = dynamic_cast<IFocusFinder*>(m_Finder.get());
  if (!asking) return;
  asking->SetFindResponder([element = QPointer(Element())](QString const& key) -> QObject* {
    // The nearest holder of the key decides, even if its value is no object and the result is
    // null.
    for (QQuickItem const* holder = element; holder; holder = holder->parentItem()) {
      QVariantMap const responders = holder->property("responders").toMap();
      if (responders.contains(key)) return responders[key].value<QObject*>();
    }
    return nullptr;
  });
}

void Focus::OnLoaded() {
  OfferResponders();
  if (!Manager()) return;
  // Joining comes before the focus: gaining it copies the group into the chain, and Next needs to
  // find this element there.
  m_Manager->Join(Element(), m_Group);
  if (std::exchange(m_TakesFocusWhenLoaded, false)) m_Manager->SetCurrentFocus(Element());
}

void Focus::OnUnloaded() {
  if (m_Manager) m_Manager->Leave(Element());
}

void Focus::SetHasFocus(bool hasFocus) {
  if (hasFocus == m_HasFocus) return;
  m_HasFocus = hasFocus;
  Q_EMIT HasFocusChanged();
}

}  // namespace Kavrel::Orvo
