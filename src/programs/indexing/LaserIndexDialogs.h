#pragma once

#include <QObject>
#include <QPointer>

#include "programs/framework/dialogs/ProgressPopup.h"
#include "programs/indexing/LaserIndexFSM.h"

namespace Kavrel::Orvo {
struct ApplicationServices;
class ViewModelBase;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Indexing {

// The popups of the indexing: progress, alerts after an acquisition, the result, and the question on leaving.
class LaserIndexDialogs : public QObject {
 public:
  LaserIndexDialogs(ApplicationServices const& services, LaserIndexMeasurementModel& model, LaserIndexFSM& fsm);

  void AskToExit();

 private:
  void ShowProgress(bool isVerification);
  void ShowAcquisitionAlert();
  void ShowResult();
  void CloseStepPopup();
  // For the answers in a dialog, which may outlive this object.
  auto Firing(LaserIndexFSMEvent event) {
    return [self = QPointer(this), event](auto&...) {
      if (self) self->m_Fsm.Fire(event);
    };
  }

  ApplicationServices const& m_Services;
  LaserIndexMeasurementModel& m_Model;
  LaserIndexFSM& m_Fsm;
  // Both close when their step is left.
  ProgressPopup m_Progress;
  QPointer<ViewModelBase> m_Result;
  std::vector<Subscription> m_Events, m_WhileAcquiring;
};

}  // namespace Kavrel::Orvo::Indexing
