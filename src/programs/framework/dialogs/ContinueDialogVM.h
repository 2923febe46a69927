#pragma once

#include "gui/framework/ViewModelBase.h"
#include "persistence/files/Storage.h"
#include "persistence/session/ISessionControl.h"

namespace Kavrel::Orvo {

// Why the user is asked: a program is being started, or something stored was loaded: a measurement to be changed or to
// be read, or a template.
enum class SessionType { New, Loaded, LockedLoaded, Template };

// An earlier measurement of the program was not finished: go on with it, or open the new one? Texts are keys.
class ContinueDialogVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Programs/ContinueDialog.qml")
  Q_PROPERTY(QString HeaderText READ HeaderText CONSTANT)
  Q_PROPERTY(QString BodyText READ BodyText CONSTANT)
  Q_PROPERTY(QString ContinueButtonText READ ContinueButtonText CONSTANT)
  Q_PROPERTY(QString LoadNewButtonText READ LoadNewButtonText CONSTANT)
  Q_PROPERTY(QString LoadNewButtonIcon READ LoadNewButtonIcon CONSTANT)
  // Opening the chosen one does not delete the earlier one.
  Q_PROPERTY(bool KeepsPrevious READ KeepsPrevious CONSTANT)
  COMMAND(ContinueSessionCommand, [this] { ContinueSession(); })
  COMMAND(StartNewSessionCommand, [this] { StartNewSession(); })

 public:
  static constexpr char const* MODULE = "ContinueDialog";

  ContinueDialogVM(ProgramType program, QString previousSession, ISessionControl& control, Storage const& storage,
                   SessionType type = SessionType::New)
      : m_Program(program),
        m_PreviousSession(std::move(previousSession)),
        m_Control(control),
        m_Storage(storage),
        m_Type(type) {}

  QString HeaderText() const;
  QString BodyText() const;
  QString ContinueButtonText() const;
  QString LoadNewButtonText() const;
  QString LoadNewButtonIcon() const;
  bool KeepsPrevious() const { return m_Type == SessionType::LockedLoaded; }

 private:
  void ContinueSession();
  void StartNewSession();

  ProgramType const m_Program;
  QString const m_PreviousSession;
  ISessionControl& m_Control;
  Storage const& m_Storage;
  SessionType const m_Type;
};

}  // namespace Kavrel::Orvo
