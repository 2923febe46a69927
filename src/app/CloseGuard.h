#pragma once

#include <QEvent>
#include <QWindow>

#include "app/MainApplication.h"
#include "gui/dialogs/popups/DialogBuilder.h"

namespace Kavrel::Orvo {

// Keeps the window open while files are being copied or a measurement is being stored: without it, the process would go
// on unseen, and a new start would be refused. Closes it as soon as they are complete or the user has cancelled.
class CloseGuard : public QObject {
 public:
  CloseGuard(MainApplication& application, QWindow& window) : m_Application(application), m_Window(window) {
    window.installEventFilter(this);
  }

 private:
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (event->type() != QEvent::Close || !IsBusy()) return QObject::eventFilter(watched, event);
    event->ignore();
    if (m_Routines.IsRunning(m_Closing)) return true;
    Lexicon const& texts = m_Application.Lexicon;
    // The dialog that stores a measurement says so itself.
    if (m_Application.Files.Sharing.IsCopying()) {
      AlertDialogBuilder(m_Application.Dialogs.Popups)
          .Title(texts["Copy_Header"])
          .Message(texts["Copy_Closing_Body"])
          .Show();
    }
    m_Closing = m_Routines.Start(CloseLater());
    return true;
  }
  bool IsBusy() const { return m_Application.Files.Sharing.IsCopying() || m_Application.Sessions.IsStoring(); }
  Routine CloseLater() {
    co_await Until([this] { return !IsBusy(); });
    m_Window.close();
  }

  MainApplication& m_Application;
  QWindow& m_Window;
  Routines::Handle m_Closing = 0;
  Routines m_Routines{m_Application.Frames};
};

}  // namespace Kavrel::Orvo
