/*
 * Keeps a tree of named entries for live QML elements, so that an element can be found by a path
 * such as "root/page/item". The GM attached to an element registers it on loading and takes it out
 * on unloading. Relative paths are first completed with the path of an ancestor. An element whose
 * parent has no entry yet goes into m_Waiting, and each new entry takes up those that waited for
 * it. Entries own the entries below them, and an entry and its GM point to each other.
 */
#include "gui/framework/elements/RootGuiManager.h"

#include <QQmlEngine>
#include <algorithm>
#include <ranges>

#include "foundation/Log.h"
#include "gui/framework/elements/VisualTree.h"
#include "gui/framework/look/EngineSingleton.h"

namespace Kavrel::Orvo {
namespace {

// As views write the type. The class of one that is written in QML ends in "_QMLTYPE_" and a number.
bool HasType(QQuickItem const* element, QString const& type) {
  for (QMetaObject const* meta = element->metaObject(); meta; meta = meta->superClass()) {
    // A class info below classInfoOffset() comes from a base class, and -1 means there is none;
    // both count as "auto", which stands for the class's own name. "Kavrel::Orvo::Card" and
    // "Card_QMLTYPE_12" both give "Card".
    int const info = meta->indexOfClassInfo("QML.Element");
    QString const name = info < meta->classInfoOffset() ? "auto" : meta->classInfo(info).value();
    QString const className = QString(meta->className()).section("::", -1).section("_QML", 0, 0);
    if ((name == "auto" ? className : name) == type) return true;
  }
  return false;
}

}  // namespace

GuiManager::GuiManager(QString key, QQuickItem* element, GuiManager* parent)
    : m_Key(std::move(key)), m_Element(element), m_Parent(parent) {
  if (GM* const attached = GM::Of(element)) attached->m_Manager = this;
}

GuiManager::~GuiManager() {
  GM* const attached = GM::Of(m_Element);
  // The element may have a newer entry by now, whose link must stay. The entries below are
  // destroyed after this body, and each clears its own link in the same way.
  if (attached && attached->m_Manager == this) attached->m_Manager = nullptr;
}

QString GuiManager::GetFullPath() const {
  QString const above = m_Parent ? m_Parent->GetFullPath() : QString();
  return above.isEmpty() ? m_Key : above + '/' + m_Key;
}

GuiManager* GuiManager::Child(QStringView key) const {
  auto const child = std::ranges::find(m_Children, key, [](auto const& node) { return QStringView(node->m_Key); });
  return child == m_Children.end() ? nullptr : child->get();
}

std::vector<GuiManager*> GuiManager::Duplicates(QStringView name) const {
  std::vector<GuiManager*> found;
  for (auto const& child : m_Children) {
    if (child->m_Key.startsWith(name) && QStringView(child->m_Key).mid(name.size()).startsWith(u'$')) {
      found.push_back(child.get());
    }
  }
  return found;
}

QString GuiManager::UniqueKey(QStringView name) const {
  // Takes one more than the highest number in use, so gaps are not filled: item and item$4 lead to
  // item$5, item alone to item$1, and without either the name stays plain.
  int number = Child(name) ? 1 : 0;
  for (GuiManager const* const duplicate : Duplicates(name)) {
    number = std::max(number, QStringView(duplicate->m_Key).mid(name.size() + 1).toInt() + 1);
  }
  return number == 0 ? name.toString() : name.toString() + '$' + QString::number(number);
}

GuiManager* GuiManager::Add(QString const& key, QQuickItem* element) {
  // The entries are held by unique_ptr, so their addresses stay the same when the vector grows;
  // m_Parent and GM::m_Manager rely on that.
  return m_Children.emplace_back(std::make_unique<GuiManager>(key, element, this)).get();
}

void GuiManager::Remove(GuiManager const* child) {
  std::erase_if(m_Children, [child](auto const& node) { return node.get() == child; });
}

// Of elements with the same name, it prefers the later ones: while one page replaces another, the new page is wanted.
GuiManager* GuiManager::Find(QList<QStringView> const& path) {
  if (path.isEmpty()) return this;
  auto const duplicates = Duplicates(path.front());
  auto const rest = path.mid(1);
  for (GuiManager* const duplicate : duplicates) {
    // With page and page$1, the path "page" gives page$1 as long as that has no children, and page
    // otherwise.
    if (rest.isEmpty() && !duplicate->m_Children.empty()) continue;
    if (GuiManager* const found = duplicate->Find(rest)) return found;
  }
  if (GuiManager* const child = Child(path.front())) return child->Find(rest);
  return rest.isEmpty() && !duplicates.empty() ? duplicates.front() : nullptr;
}

void GuiManager::AddElementsWithin(QQuickItem const* item, QList<QQuickItem*>& elements) const {
  for (auto const& child : m_Children) {
    // An entry is listed before those below it, so that parents are registered again before their
    // children.
    if (child->m_Element && item->isAncestorOf(child->m_Element)) elements << child->m_Element;
    child->AddElementsWithin(item, elements);
  }
}

bool RootGuiManager::ValidatePath(QStringView path) {
  static constexpr QStringView signs = u" $()-./_@";
  return !path.isEmpty() && path.lastIndexOf(u'.') <= 0 &&
         std::ranges::all_of(path, [](QChar c) { return c.isLetterOrNumber() || signs.contains(c); });
}

void RootGuiManager::AddWithPath(QString const& path, QQuickItem* element) {
  if (!element) return;
  if (!ValidatePath(path)) {
    Log::Info("RootGuiManager", u"Ignoring element with invalid path: {0}", path);
    return;
  }
  qsizetype const slash = path.lastIndexOf('/');
  // "root/page/item" is split into "root/page" and "item". Without a slash the index is -1, the
  // whole path is the name, and the parent is the root entry.
  QString const parentPath = path.left(std::max<qsizetype>(slash, 0));
  QStringView const name = QStringView(path).mid(slash + 1);
  GuiManager* const parent = slash < 0 ? m_Root.get() : FindWithPath(parentPath);
  if (!parent) {
    m_Waiting.push_back({parentPath, name.toString(), element});
    return;
  }
  Remove(element);
  // There is one root of each name; a new one replaces the old one. The new one's elements may be registered below the
  // old one, which was still there when they were loaded.
  QList<QQuickItem*> moved;
  if (GuiManager const* const old = parent == m_Root.get() ? m_Root->Child(name) : nullptr) {
    // Collected first, since removing the old root destroys all entries below it.
    old->AddElementsWithin(element, moved);
    m_Root->Remove(old);
  }
  GuiManager const* const node = parent->Add(parent->UniqueKey(name), element);
  // The requested path is passed as well because the key may have got a number: what waits for
  // "root/page" may have to go below "root/page$1".
  TakeUpWaiting(path, *node);
  // Their entries went with the old root, so they register again by their own paths, now that the
  // new one is there.
  for (QQuickItem* const child : moved) GM::Of(child)->OnLoaded();
}

void RootGuiManager::AddWithRelativePath(QString const& path, QQuickItem* element) {
  if (!path.startsWith("./")) {
    Log::Error("RootGuiManager", u"Invalid path {0}. Must start with ./ for relative add.", path);
    return;
  }
  if (path.size() == 2) return;
  auto const hasPath = [](QQuickItem const* parent) { return GM::Of(parent) && !GM::Of(parent)->Path().isEmpty(); };
  QString const type = GM::Of(element) ? GM::Of(element)->ParentType() : QString();
  // The nearest ancestor with a path is taken even if it is not registered yet, and the element
  // then waits; a registered one further up would place it too high in the tree. If none has the
  // wanted type, the type is ignored.
  QQuickItem const* ancestor = VisualTree::FindAncestor(
      element, [&](QQuickItem const* parent) { return hasPath(parent) && (type.isEmpty() || HasType(parent, type)); });
  if (!ancestor) ancestor = VisualTree::FindAncestor(element, hasPath);
  if (ancestor && GM::Of(ancestor)->Manager()) {
    AddWithPath(GM::Of(ancestor)->Manager()->GetFullPath() + path.mid(1), element);
  } else {
    m_Waiting.push_back({{}, path, element});
  }
}

void RootGuiManager::TakeUpWaiting(QString const& path, GuiManager const& node) {
  QString const fullPath = node.GetFullPath();
  QQuickItem const* const element = node.ManagedComponent();
  // Those that go on waiting move to the front. The ready ones keep their order, which decides who
  // gets the plain key and who a number. A relative one is ready when the new element is above it,
  // but goes back to m_Waiting if a nearer ancestor with a path is still unregistered.
  auto const found = std::ranges::stable_partition(m_Waiting, [&](Waiting const& one) {
    return one.Parent.isEmpty() ? !element->isAncestorOf(one.Element) : one.Parent != path;
  });
  // Take these out of m_Waiting before they are added, and leave the others in: they may wait for one of these.
  std::vector<Waiting> const ready(found.begin(), found.end());
  m_Waiting.erase(found.begin(), found.end());
  for (Waiting const& one : ready) {
    if (one.Parent.isEmpty())
      AddWithRelativePath(one.Path, one.Element);
    else
      AddWithPath(fullPath + '/' + one.Path, one.Element);
  }
}

void RootGuiManager::Remove(QQuickItem* element) {
  std::erase_if(m_Waiting, [element](Waiting const& one) { return !one.Element || one.Element == element; });
  GM const* const attached = GM::Of(element);
  if (attached && attached->Manager()) attached->Manager()->Parent()->Remove(attached->Manager());
}

void RootGuiManager::RemoveWithPath(QString const& path) {
  GuiManager const* const node = FindWithPath(path);
  // An empty path is invalid, so FindWithPath never returns the root entry, and there is a parent
  // here.
  if (node) node->Parent()->Remove(node);
}

GuiManager* RootGuiManager::FindWithPath(QString const& path) const {
  return ValidatePath(path) ? m_Root->Find(QStringView(path).split(u'/')) : nullptr;
}

std::vector<GuiManager*> RootGuiManager::ElementsWithPath(QString const& path) const {
  std::vector<GuiManager*> elements;
  if (GuiManager const* const node = FindWithPath(path)) {
    for (auto const& child : node->Children()) elements.push_back(child.get());
  }
  return elements;
}

QQuickItem* RootGuiManager::FindElementWithPath(QQuickItem const* element, QString const& path) const {
  QString fullPath = path;
  if (path.startsWith("./")) {
    // Unlike AddWithRelativePath, this passes over ancestors that have a path but no entry yet.
    QQuickItem const* const ancestor = VisualTree::FindAncestor(
        element, [](QQuickItem const* parent) { return GM::Of(parent) && GM::Of(parent)->Manager(); });
    if (!ancestor) return nullptr;
    fullPath = GM::Of(ancestor)->Manager()->GetFullPath() + path.mid(1);
  }
  GuiManager const* const node = FindWithPath(fullPath);
  return node ? node->ManagedComponent() : nullptr;
}

GM* GM::Of(QQuickItem const* element) {
  return element ? qobject_cast<GM*>(qmlAttachedPropertiesObject<GM>(element, false)) : nullptr;
}

void GM::Change(QString& field, QString const& value) {
  if (value == field) return;
  // The old entry must be taken out here, since with an empty new path OnLoaded returns without
  // touching the registry.
  if (IsLoaded()) OnUnloaded();
  field = value;
  if (IsLoaded()) OnLoaded();
  Q_EMIT PathChanged();
}

void GM::OnLoaded() {
  QQmlEngine* const engine = qmlEngine(Element());
  if (!m_Registry && engine) m_Registry = Provided<RootGuiManager>(engine);
  if (!m_Registry || m_Path.isEmpty()) return;
  if (m_Path.startsWith('.'))
    m_Registry->AddWithRelativePath(m_Path, Element());
  else
    m_Registry->AddWithPath(m_Path, Element());
}

void GM::OnUnloaded() {
  if (m_Registry) m_Registry->Remove(Element());
}

}  // namespace Kavrel::Orvo
