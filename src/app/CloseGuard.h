#pragma once

#include <QEvent>
#include <QWindow>

#include "app/MainApplication.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "programs/framework/ProgramBase.h"

namespace Kavrel::Orvo {

// Keeps the window open until files have been copied and the measurement is stored: without it, the process would go on
// unseen, and a new start would be refused. Then closes it, unless the user wants to stay because storing has failed.
class CloseGuard : public QObject {
 public:
  CloseGuard(MainApplication& application, QWindow& window) : m_Application(application), m_Window(window) {
    window.installEventFilter(this);
  }

 private:
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (event->type() != QEvent::Close || !(IsBusy() || Unfinished())) return QObject::eventFilter(watched, event);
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
  // The program whose measurement is still to be stored; null without one.
  ProgramBase* Unfinished() const {
    bool const isOpen = m_Application.Sessions.CurrentSession() && !m_Application.Sessions.IsLocked();
    return isOpen ? dynamic_cast<ProgramBase*>(m_Application.Programs.Running()) : nullptr;
  }
  Routine CloseLater() {
    co_await Until([this] { return !IsBusy(); });
    if (ProgramBase* const program = Unfinished()) {
      // The cover is below an open dialog, which could still finish the measurement.
      m_Application.Programs.ClosePopups();
      program->LeaveMeasurement([this] { m_Window.close(); });
      co_await Until([this] { return !IsBusy(); });
    } else {
      m_Window.close();
    }
  }

  MainApplication& m_Application;
  QWindow& m_Window;
  Routines::Handle m_Closing = 0;
  Routines m_Routines{m_Application.Frames};
};

}  // namespace Kavrel::Orvo
