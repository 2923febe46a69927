#pragma once

#include "gui/controls/menus/MenuItemVM.h"
#include "gui/dialogs/Dialogs.h"
#include "gui/dialogs/sidebar/SideMenuItems.h"

namespace Kavrel::Orvo {

class SampleMessager : public ViewModelBase, public IMessager {
  Q_OBJECT
  NOTIFIED(QString, Message, "The level is not still yet")
};

class SampleTolerance : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Gallery/SampleToleranceView.qml")
};

// Opens popups, menus and messages for the gallery's pages, as a program would.
class Samples : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  Samples(Frame& frame, Lexicon const& lexicon, FrameLoop& frames);
  void ProvideTo(QQmlEngine& engine);
  PopupStack& Popups() { return m_Dialogs.Popups; }
  static Samples* create(QQmlEngine* engine, QJSEngine*);

  Q_INVOKABLE void Ask();
  Q_INVOKABLE void Alert();
  Q_INVOKABLE void Choose();
  Q_INVOKABLE void AskForNumber();
  Q_INVOKABLE void ShowProgress();
  Q_INVOKABLE void ShowSettings();
  Q_INVOKABLE void ShowPowerMenu();
  Q_INVOKABLE void ShowFields();
  // The side menus of a program, with the item of that number selected.
  Q_INVOKABLE void ShowRecordingMenu(int item) { Show(m_Recording, item); }
  Q_INVOKABLE void ShowMachineMenu(int item) { Show(m_Machine, item); }
  Q_INVOKABLE void ShowMessage() { m_Dialogs.MessageArea.SetActiveMessager(&m_Messager); }
  Q_INVOKABLE void OpenMainMenu();
  // Closes all of them.
  Q_INVOKABLE void Clear();

 private:
  void Show(SidebarMenuVM& menu, int item);

  LayoutRootViewModel& m_Root;
  Dialogs m_Dialogs;
  DelegateCommand m_Abort{[] {}};
  RootMenuVM m_Menu;
  SampleMessager m_Messager;
  SidebarMenuVM m_Recording;
  SidebarMenuVM m_Machine;
};

}  // namespace Kavrel::Orvo
