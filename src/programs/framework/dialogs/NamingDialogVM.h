#pragma once

#include "gui/framework/ViewModelBase.h"
#include "programs/framework/dialogs/CodeScanner.h"

namespace Kavrel::Orvo {

// Base of the dialogs that store a measurement under a name and, on demand, under the code of a printed label.
class NamingDialogVM : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(QString Name READ Name WRITE SetName NOTIFY NameChanged)
  Q_PROPERTY(bool CanSave READ CanSave NOTIFY CanSaveChanged)
  Q_PROPERTY(bool CameraIsAvailable READ CameraIsAvailable CONSTANT)
  NOTIFIED(QString, QRCode)
  // A word is being typed that the system's keyboard enters only when it is complete.
  NOTIFIED(bool, IsComposing)
  // The measurement is being written; the dialog closes afterwards.
  NOTIFIED_READONLY(bool, IsStoring)
  COMMAND(StartQR, [this] { Scan(); })
  COMMAND(DeleteQR, [this] { SetQRCode({}); })

 public:
  virtual QString Name() const = 0;
  // Keeps letters, digits, "_", "-", blanks, and the joiners that some scripts are spelt with. One of "./+&,:" behind a
  // digit becomes "_", unless a blank follows: without it, pump 3.2 would be pump 32.
  void SetName(QString const& name);
  virtual bool CanSave() const { return !IsStoring() && (IsComposing() || !Name().trimmed().isEmpty()); }
  bool CameraIsAvailable() const { return m_Scan != nullptr; }

  Q_SIGNAL void NameChanged();
  Q_SIGNAL void CanSaveChanged();

 protected:
  explicit NamingDialogVM(CodeScanner scan);
  virtual void StoreName(QString const& name) = 0;
  void ShowStoring(bool isStoring);

 private:
  void Scan();

  CodeScanner const m_Scan;
};

}  // namespace Kavrel::Orvo
