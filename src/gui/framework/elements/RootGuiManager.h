#pragma once

#include <QObject>
#include <QPointer>
#include <QQuickItem>
#include <memory>
#include <vector>

#include "gui/framework/elements/AttachedToElement.h"

namespace Kavrel::Orvo {

// One live element, or the root, in the tree of paths.
class GuiManager {
 public:
  GuiManager(QString key, QQuickItem* element, GuiManager* parent);
  ~GuiManager();

  QString const& Key() const { return m_Key; }
  QQuickItem* ManagedComponent() const { return m_Element; }
  GuiManager* Parent() const { return m_Parent; }
  std::vector<std::unique_ptr<GuiManager>> const& Children() const { return m_Children; }
  QString GetFullPath() const;

 private:
  friend class RootGuiManager;

  GuiManager* Child(QStringView key) const;
  // Elements that share a name are distinguished by a number: item, item$1, item$2 …
  std::vector<GuiManager*> Duplicates(QStringView name) const;
  QString UniqueKey(QStringView name) const;
  GuiManager* Add(QString const& key, QQuickItem* element);
  void Remove(GuiManager const* child);
  GuiManager* Find(QList<QStringView> const& path);
  // Of all entries below this one.
  void AddElementsWithin(QQuickItem const* item, QList<QQuickItem*>& elements) const;

  QString m_Key;
  QPointer<QQuickItem> m_Element;
  GuiManager* m_Parent;
  std::vector<std::unique_ptr<GuiManager>> m_Children;
};

// The live elements by path, such as "root/rightsidebar". Views name their elements with GM.path. An element is
// registered as soon as its parent is. Main thread.
class RootGuiManager : public QObject {
  Q_OBJECT

 public:
  using QObject::QObject;

  // Allowed are letters, digits, spaces and $()-./_@; a point only as the first character.
  static bool ValidatePath(QStringView path);

  void AddWithPath(QString const& path, QQuickItem* element);
  // With a path "./…", below the nearest element above that has a path itself, and the GM.parentType if one has it.
  void AddWithRelativePath(QString const& path, QQuickItem* element);
  void Remove(QQuickItem* element);
  // The element there and all below it, if there is one.
  void RemoveWithPath(QString const& path);

  GuiManager* FindWithPath(QString const& path) const;
  std::vector<GuiManager*> ElementsWithPath(QString const& path) const;
  // A path "./…" starts at the nearest registered element above the given one.
  QQuickItem* FindElementWithPath(QQuickItem const* element, QString const& path) const;

 private:
  struct Waiting {
    QString Parent;  // the path waited for; empty: any element above
    QString Path;    // the path below it
    QPointer<QQuickItem> Element;
  };

  void TakeUpWaiting(QString const& path, GuiManager const& node);

  std::unique_ptr<GuiManager> const m_Root = std::make_unique<GuiManager>(QString(), nullptr, nullptr);
  std::vector<Waiting> m_Waiting;
};

// Attached to elements that can be found by path.
class GM : public AttachedToElement {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Attach it: GM.path")
  QML_ATTACHED(GM)
  Q_PROPERTY(QString path READ Path WRITE SetPath NOTIFY PathChanged)
  // For a path "./…": the type of the element above, such as "Card".
  Q_PROPERTY(QString parentType READ ParentType WRITE SetParentType NOTIFY PathChanged)

 public:
  using AttachedToElement::AttachedToElement;
  static GM* qmlAttachedProperties(QObject* element) { return new GM(element); }
  // Null when nothing is attached.
  static GM* Of(QQuickItem const* element);

  // In lower case, without spaces.
  QString const& Path() const { return m_Path; }
  void SetPath(QString const& path) { Change(m_Path, path.toLower().remove(' ')); }
  QString const& ParentType() const { return m_ParentType; }
  void SetParentType(QString const& type) { Change(m_ParentType, type); }
  // The element's entry while it is registered.
  GuiManager* Manager() const { return m_Manager; }

  Q_SIGNAL void PathChanged();

 protected:
  void OnLoaded() override;
  void OnUnloaded() override;

 private:
  friend class GuiManager;
  friend class RootGuiManager;

  void Change(QString& field, QString const& value);

  QString m_Path;
  QString m_ParentType;
  GuiManager* m_Manager = nullptr;
  QPointer<RootGuiManager> m_Registry;
};

}  // namespace Kavrel::Orvo
