#pragma once

#include "gui/framework/ViewModelBase.h"
#include "persistence/session/SessionManager.h"

namespace Kavrel::Orvo {

// A short text of the user. It can't be changed in a finished measurement.
class TextNoteVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Programs/Notes.qml")
  Q_PROPERTY(QString Title MEMBER m_Title CONSTANT)  // a key
  Q_PROPERTY(QString Text READ Text WRITE SetText NOTIFY TextChanged)
  Q_PROPERTY(int CharsLeft READ CharsLeft NOTIFY CharsLeftChanged)
  Q_PROPERTY(int MaxChars MEMBER MAX_CHARS CONSTANT)
  Q_PROPERTY(bool IsLocked READ IsLocked CONSTANT)

 public:
  static constexpr int MAX_CHARS = 250;

  virtual QString Text() const = 0;
  // Ignores a text of more than MAX_CHARS; the view doesn't accept one.
  void SetText(QString const& text);
  int CharsLeft() const { return std::max(0, MAX_CHARS - static_cast<int>(Text().size())); }
  bool IsLocked() const { return m_Sessions.IsLocked(); }

  Q_SIGNAL void TextChanged();
  Q_SIGNAL void CharsLeftChanged();

 protected:
  TextNoteVM(SessionManager const& sessions, QString title) : m_Sessions(sessions), m_Title(std::move(title)) {}
  virtual void Store(QString const& text) = 0;

  SessionManager const& m_Sessions;

 private:
  QString const m_Title;
};

// The notes of the open measurement.
class NotesVM : public TextNoteVM {
  Q_OBJECT

 public:
  explicit NotesVM(SessionManager const& sessions) : TextNoteVM(sessions, "Notes_Header") {}
  QString Text() const override { return m_Sessions.CurrentSession()->Notes(); }

 private:
  void Store(QString const& text) override { m_Sessions.CurrentSession()->SetNotes(text); }
};

// A comment on something in the measurement. The caller reads the text when the popup has closed.
class CommentVM : public TextNoteVM {
  Q_OBJECT

 public:
  explicit CommentVM(SessionManager const& sessions, QString text = {})
      : TextNoteVM(sessions, "Comment_Header"), m_Text(std::move(text)) {}
  QString Text() const override { return m_Text; }

 private:
  void Store(QString const& text) override { m_Text = text; }

  QString m_Text;
};

}  // namespace Kavrel::Orvo
