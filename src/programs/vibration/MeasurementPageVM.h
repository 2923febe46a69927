#pragma once

#include "gui/dialogs/messages/MessageAreaVM.h"
#include "platform/FrameLoop.h"
#include "programs/framework/dialogs/Question.h"
#include "programs/vibration/VibDataModel.h"
#include "programs/vibration/VibPointVM.h"

namespace Kavrel::Orvo::Vib {

// The list of readings, the newest one in large figures, and the button that takes the next.
class MeasurementPageVM : public ViewModelBase, public IMessager {
  Q_OBJECT
  VIEW("Orvo/Vibration/MeasurementPage.qml")
  Q_PROPERTY(Kavrel::Orvo::SimpleListVMBase* ListVM READ ListVM CONSTANT)
  // Acceleration and velocity of the newest reading; NaN without one.
  NOTIFIED_READONLY(double, LastVibReading, NAN)
  NOTIFIED_READONLY(double, LastIsoReading, NAN)
  NOTIFIED_READONLY(bool, CanTakeValue)
  // Product name and serial number; empty while no probe is selected.
  NOTIFIED_READONLY(QString, ProbeName)
  NOTIFIED_READONLY(QString, Message)
  COMMAND(TakeValueCommand, [this] { TakeValue(); })
  COMMAND(ShowDetectorList, [this] { ShowProbes(); })
  COMMAND(ReportCommand, [this] { m_ShowReport(); })

 public:
  MeasurementPageVM(ApplicationServices const& services, VibDataModel& dataModel, VibMeasurementModel& measurementModel,
                    std::function<void()> showReport);

  void OnEnter() override;
  bool IsMultiline() const override { return true; }
  VibListVM* ListVM() { return &m_List; }
  // Leaving the measurement while the probe still takes a value would lose it, so that is asked first.
  void AskToLeave(std::function<void()> const& leave);

 private:
  void TakeValue();
  bool IsTaking() const;
  void StopWaiting();
  void GiveUp();
  void UpdateNewestReading();
  void UpdateProbe();
  void ShowProbes();

  ApplicationServices const& m_Services;
  VibDataModel& m_DataModel;
  VibMeasurementModel& m_MeasurementModel;
  std::function<void()> const m_ShowReport;
  VibListVM m_List;
  std::int32_t m_AskedProbe = 0;   // its reading has not come yet; 0: none was asked
  std::int32_t m_FailedProbe = 0;  // it took no value at the last tap; 0: it did
  double m_ReadingTime = -1;       // when the newest reading arrived; s
  int m_Tap = 0;                   // a late answer to an earlier tap does not count
  FrameLoop::Ticket m_GivingUp = 0;
  Question m_Question;
  Subscription m_ReadingArrived;
};

}  // namespace Kavrel::Orvo::Vib
