#pragma once

#include "gui/dialogs/Dialogs.h"

namespace Kavrel::Orvo {

// What the pages ask for in order to show what a program would.
class Samples : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  Samples(Frame& frame, Lexicon const& lexicon, FrameLoop& frames) : m_Dialogs(frame, lexicon, frames) {}
  PopupStack& Popups() { return m_Dialogs.Popups; }
  static Samples* create(QQmlEngine* engine, QJSEngine*);

  Q_INVOKABLE void Ask();
  Q_INVOKABLE void Alert();
  Q_INVOKABLE void Choose();
  // Back to the frame as it was.
  Q_INVOKABLE void Clear();

 private:
  Dialogs m_Dialogs;
};

}  // namespace Kavrel::Orvo
