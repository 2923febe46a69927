#pragma once

#include <QPointer>

#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// One of the two sidebars that slide in over the page. It shows the view of its content model. If that is a view model,
// OnEnter is called when it is set, and OnExit when it is replaced.
class SidebarVM : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(bool IsOpen READ IsOpen WRITE SetIsOpen NOTIFY IsOpenChanged)
  Q_PROPERTY(QObject* ContentModel READ ContentModel WRITE SetContentModel NOTIFY ContentModelChanged)
  // The narrowest width in view units; the content may ask for more.
  NOTIFIED(double, MinWidth)
  // For a field in a popup: the sidebar is shown over the popups, which move aside.
  NOTIFIED(bool, IsOverPopups)
  // Raises OnClose; its subscribers decide what closing means.
  COMMAND(CloseCommand, [this] { Close(); })

 public:
  explicit SidebarVM(double minWidth, QObject* parent = nullptr) : ViewModelBase(parent), m_MinWidth(minWidth) {}

  bool IsOpen() const { return m_IsOpen; }
  void SetIsOpen(bool isOpen);
  void Close() { OnClose(); }
  Event<> OnClose;

  // Not owned.
  QObject* ContentModel() const { return m_ContentModel; }
  void SetContentModel(QObject* content);

  Q_SIGNAL void IsOpenChanged();
  Q_SIGNAL void ContentModelChanged();

 private:
  bool m_IsOpen = false;
  QPointer<QObject> m_ContentModel;
};

}  // namespace Kavrel::Orvo
