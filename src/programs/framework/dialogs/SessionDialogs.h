#pragma once

#include "persistence/session/SessionManager.h"
#include "programs/framework/dialogs/NamingDialogVM.h"

namespace Kavrel::Orvo {

class ProgramBase;

// Names the open measurement and finishes it. The name changes as the user types, and stays when he changes his mind.
class CompleteDialogVM : public NamingDialogVM {
  Q_OBJECT
  Q_CLASSINFO("View", "Orvo/Programs/CompleteDialog.qml")
  QML_ELEMENT
  QML_UNCREATABLE("View models come from C++")
  Q_PROPERTY(bool CanFinalize READ CanFinalize CONSTANT)
  Q_PROPERTY(QString CanNotFinalizeText READ CanNotFinalizeText CONSTANT)
  COMMAND(
      FinalizeMeasurementCommand, [this] { FinalizeMeasurement(); }, [this] { return CanSave(); })

 public:
  CompleteDialogVM(ProgramBase& program, Session& session, CodeScanner scan);

  QString Name() const override { return m_Session.Name(); }
  bool CanFinalize() const;
  QString CanNotFinalizeText() const;
  bool CanSave() const override { return CanFinalize() && NamingDialogVM::CanSave(); }

 private:
  void StoreName(QString const& name) override;
  void FinalizeMeasurement();

  ProgramBase& m_Program;
  Session& m_Session;
};

// Opens a finished measurement for changes again.
class UnlockDialogVM : public ViewModelBase {
  Q_OBJECT
  Q_CLASSINFO("View", "Orvo/Programs/UnlockDialog.qml")
  QML_ELEMENT
  QML_UNCREATABLE("View models come from C++")
  COMMAND(UnlockMeasurementCommand, [this] { UnlockMeasurement(); })

 public:
  explicit UnlockDialogVM(ProgramBase& program) : m_Program(program) {}

 private:
  void UnlockMeasurement();

  ProgramBase& m_Program;
};

// Stores the set-up of the open measurement, to start others from.
class CreateTemplateDialogVM : public NamingDialogVM {
  Q_OBJECT
  Q_CLASSINFO("View", "Orvo/Programs/CreateTemplateDialog.qml")
  QML_ELEMENT
  QML_UNCREATABLE("View models come from C++")
  NOTIFIED(bool, IncludePhotos)
  NOTIFIED(bool, IncludeNotes)
  NOTIFIED(bool, IncludeShortCut)
  COMMAND(
      CreateTemplateCommand, [this] { CreateTemplate(); }, [this] { return CanSave(); })

 public:
  // Failed is called when the template could not be stored.
  CreateTemplateDialogVM(SessionManager& manager, CodeScanner scan, std::function<void()> failed);

  QString Name() const override { return m_Name; }

 private:
  void StoreName(QString const& name) override { m_Name = name; }
  void CreateTemplate();

  SessionManager& m_Manager;
  std::function<void()> const m_Failed;
  QString m_Name;
};

}  // namespace Kavrel::Orvo
