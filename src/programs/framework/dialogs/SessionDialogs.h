#pragma once

#include <QDateTime>

#include "programs/framework/ApplicationServices.h"
#include "programs/framework/dialogs/NamingDialogVM.h"

namespace Kavrel::Orvo {

class ProgramBase;
class Session;

// Names the open measurement and finishes it. The name changes as the user types. It and the label are kept when the
// dialog is cancelled; the proposed name is not.
class CompleteDialogVM : public NamingDialogVM {
  Q_OBJECT
  VIEW("Orvo/Programs/CompleteDialog.qml")
  Q_PROPERTY(bool CanFinalize READ CanFinalize CONSTANT)
  Q_PROPERTY(QString CanNotFinalizeText READ CanNotFinalizeText CONSTANT)
  // How it will be listed, when there is a measurement of its name already; else empty.
  Q_PROPERTY(QString OtherName READ OtherName NOTIFY NameChanged)
  COMMAND(
      FinalizeMeasurementCommand, [this] { FinalizeMeasurement(); }, [this] { return CanSave(); })

 public:
  CompleteDialogVM(ProgramBase& program, ApplicationServices const& services);

  QString Name() const override { return m_Name; }
  // When the dialog was opened. A recording that was too short goes on behind it, and must not end without a question.
  bool CanFinalize() const { return m_CanFinalize; }
  QString CanNotFinalizeText() const;
  QString OtherName() const;
  bool CanSave() const override;

 private:
  void StoreName(QString const& name) override;
  void StoreCode();
  void FinalizeMeasurement();

  ProgramBase& m_Program;
  bool const m_CanFinalize;
  ApplicationServices const m_Services;
  Session& m_Session;
  QDateTime const m_Time = QDateTime::currentDateTime();
  QString m_Name;
};

// Opens a finished measurement for changes again, or begins the next check of the same machine. There is one unfinished
// measurement for each program, so an existing one is replaced.
class UnlockDialogVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Programs/UnlockDialog.qml")
  Q_PROPERTY(bool ReplacesAnother READ ReplacesAnother CONSTANT)
  Q_PROPERTY(bool OffersNewCheck READ OffersNewCheck CONSTANT)
  Q_PROPERTY(bool HasSeveralCouplings READ HasSeveralCouplings CONSTANT)
  COMMAND(UnlockMeasurementCommand, [this] { UnlockMeasurement(); })
  COMMAND(NewCheckCommand, [this] { BeginNewCheck(); })

 public:
  UnlockDialogVM(ProgramBase& program, ApplicationServices const& services);
  bool ReplacesAnother() const;
  bool OffersNewCheck() const;
  bool HasSeveralCouplings() const;

 private:
  void UnlockMeasurement();
  void BeginNewCheck();

  ProgramBase& m_Program;
  ApplicationServices const m_Services;
};

// Stores the set-up of the open measurement as a template for new ones.
class CreateTemplateDialogVM : public NamingDialogVM {
  Q_OBJECT
  VIEW("Orvo/Programs/CreateTemplateDialog.qml")
  NOTIFIED(bool, IncludePhotos)
  NOTIFIED(bool, IncludeNotes)
  NOTIFIED(bool, IncludeShortCut)
  COMMAND(
      CreateTemplateCommand, [this] { CreateTemplate(); }, [this] { return CanSave(); })

 public:
  explicit CreateTemplateDialogVM(ApplicationServices const& services);

  QString Name() const override { return m_Name; }

 private:
  void StoreName(QString const& name) override { m_Name = name; }
  void CreateTemplate();

  ApplicationServices const m_Services;
  QString m_Name;
};

}  // namespace Kavrel::Orvo
