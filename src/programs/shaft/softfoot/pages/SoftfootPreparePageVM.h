#pragma once

#include "calculations/shaft/SimpleSoftfootModel.h"
#include "gui/controls/targets/DetectorPairVM.h"
#include "programs/shaft/softfoot/pages/SoftfootPageVM.h"

namespace Kavrel::Orvo::Shaft {

// The user connects the detectors and roughly adjusts their beams.
class SoftfootPreparePageVM : public SoftfootPageVM {
  Q_OBJECT
  VIEW("Orvo/Softfoot/SoftfootPreparePage.qml")
  Q_PROPERTY(Kavrel::Orvo::DetectorPairVM* DetectorVM READ DetectorVM CONSTANT)
  Q_PROPERTY(QString S_Name READ S_Name CONSTANT)
  Q_PROPERTY(QString M_Name READ M_Name CONSTANT)
  Q_PROPERTY(bool IsMirrored READ IsMirrored CONSTANT)
  COMMAND(MeasureCommand, [this] { Send(SoftfootFSMEvent::Measure); })

 public:
  explicit SoftfootPreparePageVM(SoftfootProgram& owner);

  void OnEnter() override;
  void OnExit() override;

  DetectorPairVM* DetectorVM() { return &m_DetectorVM; }
  QString S_Name() const { return NameOf(SoftfootMachine::Left); }
  QString M_Name() const { return NameOf(SoftfootMachine::Right); }
  bool IsMirrored() const;

 private:
  char const* MessageKey() const override;
  QString NameOf(SoftfootMachine machine) const;

  DetectorPairVM m_DetectorVM;
};

}  // namespace Kavrel::Orvo::Shaft
