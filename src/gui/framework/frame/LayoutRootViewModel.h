#pragma once

#include "foundation/texts/Lexicon.h"
#include "foundation/types/ColorConstants.h"
#include "gui/framework/frame/SidebarVM.h"
#include "gui/framework/frame/WorkflowViewModel.h"
#include "gui/framework/look/Sizes.h"
#include "platform/FrameLoop.h"

namespace Kavrel::Orvo {

// The frame around every screen: what the page area shows, the title area, the sidebars, the message strip, the popups,
// the loading indicator and the developer's overlays. One for the application; views reach it as Gui.
class LayoutRootViewModel : public ViewModelBase {
  Q_OBJECT
  QML_NAMED_ELEMENT(Gui)
  QML_SINGLETON
  // The running program, the main menu or a service page. Its OnEnter and OnExit are not called.
  Q_PROPERTY(QObject* ViewModel READ ViewModel WRITE SetViewModel NOTIFY ViewModelChanged)
  Q_PROPERTY(Kavrel::Orvo::SidebarVM* LeftSideVM READ LeftSide CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::SidebarVM* RightSideVM READ RightSide CONSTANT)
  // Parts of the frame that other modules set. Each is shown by the view that its class names.
  NOTIFIED(QObject*, MenuVM)
  NOTIFIED(QObject*, MessageArea)
  NOTIFIED(QObject*, Popups)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* UpperRightCornerContents READ GetUpperRightCornerContents CONSTANT)

  NOTIFIED(QColor, Background, ColorConstants::BackgroundLight)
  // The title area. Without a title the page has the whole screen.
  NOTIFIED(QString, Title)
  NOTIFIED(QString, SubTitle)
  NOTIFIED(Kavrel::Orvo::WorkflowViewModel*, Workflow)
  NOTIFIED(bool, TitleAreaIsVisible, true)
  // Off while the page must not be left; this disables the main menu too.
  NOTIFIED(bool, TitleAreaIsEnabled, true)

  // The manual is available, and the title area has its button.
  NOTIFIED(bool, IsManualEnabled)
  COMMAND(OpenManualCommand, [this] { ManualRequested(); })

  // False while the open measurement is locked.
  NOTIFIED(bool, IsEditable, true)
  NOTIFIED(bool, IsLoading)
  NOTIFIED(bool, IsFastLoading)
  NOTIFIED(QString, LoadingProgramName)

  // The spotlight over the scene while a machine's or coupling's menu is open; the size is a part of the width.
  NOTIFIED(bool, FocusRingIsShowing)
  NOTIFIED(double, FocusRingSize, 0.36)
  // Darkens what is behind the sidebars.
  NOTIFIED(bool, SidebarOverlayIsVisible)

  NOTIFIED(bool, IsDeveloperMode)
  // An error was logged since developer mode came on.
  NOTIFIED_READONLY(bool, ShowErrorIcon)
  COMMAND(ShowLogCommand, [this] { LogRequested(); })
  COMMAND(ErrorIconPressed, [this] { LogRequested(); })
  NOTIFIED_READONLY(QString, CurrentLang)
  NOTIFIED(bool, ShowLanguageChanger)
  NOTIFIED_READONLY(double, FPSCount)
  NOTIFIED_READONLY(QString, MemCount)
  Q_PROPERTY(bool FPSUpdateRunning READ FPSUpdateRunning NOTIFY FPSUpdateRunningChanged)
  Q_PROPERTY(bool MemUpdateRunning READ MemUpdateRunning NOTIFY MemUpdateRunningChanged)
  COMMAND(FPSCommand, [this] { ToggleFPS(); })
  COMMAND(MemCommand, [this] { ToggleMem(); })
  COMMAND(LanguageCommand, [this] { SetShowLanguageChanger(!ShowLanguageChanger()); })
  COMMAND(NextLang, [this] { m_Lexicon.SelectNextLanguage(); })
  COMMAND(PreviousLang, [this] { m_Lexicon.SelectPreviousLanguage(); })

 public:
  enum SidebarTarget { Left, Right };
  Q_ENUM(SidebarTarget)

  LayoutRootViewModel(Lexicon& lexicon, FrameLoop& frames, Sizes const& sizes);
  ~LayoutRootViewModel() override;
  static LayoutRootViewModel* create(QQmlEngine* engine, QJSEngine*);

  QObject* ViewModel() const { return m_ViewModel; }
  void SetViewModel(QObject* content);

  SidebarVM& LeftSideVM() { return m_LeftSide; }
  SidebarVM& RightSideVM() { return m_RightSide; }
  SidebarVM& GetSidebarVMForTarget(SidebarTarget target) { return target == Right ? m_RightSide : m_LeftSide; }
  // When `content` is null, the sidebar keeps its content.
  Q_INVOKABLE void OpenCloseSidebar(bool isOpen, SidebarTarget target, QObject* content = nullptr);
  // Also hides the overlay.
  Q_INVOKABLE void CloseSidebar(SidebarTarget target);
  void SetFocusRing(bool show, double size);

  ObjectListModel<VM> UpperRightCornerContents;
  // Opens the manual at a bookmark; at its start when that is empty.
  Q_INVOKABLE void ShowHelp(QString const& bookmark) { BookmarkRequested(bookmark); }
  Event<QString const&> BookmarkRequested;
  Event<> ManualRequested;  // at the bookmark of the current page
  Event<> LogRequested;

  bool FPSUpdateRunning() const { return m_FPSTicket != 0; }
  bool MemUpdateRunning() const { return m_MemTicket != 0; }
  // Megabytes of memory that the process takes up, shared memory in proportion; -1 when it is not known.
  static int PSS();

  FrameLoop& Frames;

  Q_SIGNAL void ViewModelChanged();
  Q_SIGNAL void FPSUpdateRunningChanged();
  Q_SIGNAL void MemUpdateRunningChanged();

 private:
  SidebarVM* LeftSide() { return &m_LeftSide; }
  SidebarVM* RightSide() { return &m_RightSide; }
  ObjectListModelBase* GetUpperRightCornerContents() { return &UpperRightCornerContents; }
  void ToggleFPS();
  void ToggleMem();

  Lexicon& m_Lexicon;
  QPointer<QObject> m_ViewModel;
  SidebarVM m_LeftSide;
  SidebarVM m_RightSide;
  bool m_HasErrors = false;
  FrameLoop::Ticket m_FPSTicket = 0;
  FrameLoop::Ticket m_MemTicket = 0;
  Subscription m_LanguageChanged;
};

}  // namespace Kavrel::Orvo
