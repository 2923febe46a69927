#pragma once

#include "programs/framework/BaseDataModel.h"
#include "programs/framework/ProgramHost.h"

namespace Kavrel::Orvo {

// Base of every measurement program. It is made when its program is loaded, and shows itself in the frame: the current
// page, the workflow bar, the commands of the title area. It ties the program to the open measurement: changes are
// stored, a finished measurement can't be changed, going home ends it. Lives on the main thread.
class ProgramBase : public HostedProgram {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The application makes the programs")
  Q_CLASSINFO("View", "Orvo/Programs/ProgramView.qml")
  // The page shown now; none at start.
  Q_PROPERTY(Kavrel::Orvo::VM* CurrentVM READ CurrentVM NOTIFY CurrentVMChanged)
  NOTIFIED(bool, IsBusy)
  COMMAND(HomeCommand, [this] { GoHome(); })

 public:
  explicit ProgramBase(ApplicationServices const& services);
  ~ProgramBase() override;
  void Prepare() override;

  // Names the program's log lines and its stored device settings.
  virtual QString ProgramName() const = 0;
  virtual int DefaultFilterLevel() const { return 0; }
  virtual int MinimumFilterLevel() const { return 0; }
  // In demo mode, when default values are asked for.
  virtual void SetDefaultValues() {}

  // Whether the measurement can be finished, and what to tell the user when not.
  virtual bool CanFinalize() const { return false; }
  virtual QString CanNotFinalizeText() const { return {}; }
  virtual bool TemplateIsAvailable() const { return false; }
  virtual void Lock(QString const& qr) { Services.Sessions.LockAndSave(qr); }
  virtual void Unlock() { Services.Sessions.Unlock(); }

  VM* CurrentVM() const { return m_CurrentVM; }
  // Leaves the old page and enters the new one. The page that is shown already stays as it is.
  void SetCurrentVM(VM* page);
  WorkflowViewModel WorkflowModel;
  // The place in the manual that explains the current page, such as "VALUES_MEASURE".
  QString CurrentVariable;

  // The program's data changed.
  Event<> DataModelChanged;

  Q_SIGNAL void CurrentVMChanged();

 protected:
  // For the change event of the program's data model: tells everybody, and stores the measurement a second later.
  void OnDataModelChanged();
  virtual void OnLockedChanged() { UpdateAutoAssignDetector(); }
  // An open measurement takes units into its slots by itself, a finished one keeps what it has.
  void UpdateAutoAssignDetector();
  virtual void GoHome();

  ApplicationServices const Services;

 private:
  VM* m_CurrentVM = nullptr;
  Subscription m_SessionChanged;
};

}  // namespace Kavrel::Orvo
