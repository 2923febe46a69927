#pragma once

#include "gui/controls/results/GradedLabelVM.h"
#include "gui/dialogs/messages/MessageAreaVM.h"
#include "platform/Routine.h"
#include "programs/framework/dialogs/Question.h"
#include "programs/trend/TremoraFSM.h"
#include "programs/trend/graphs/TremoraGraphs.h"

namespace Kavrel::Orvo::Tremora {

// Starts and stops the recording, and shows its graphs. The four labels show live values before a recording, and from
// then on the change between the two markers.
class MeasurementPageVM : public ViewModelBase, public IMessager {
  Q_OBJECT
  VIEW("Orvo/Trend/MeasurementPage.qml")
  Q_PROPERTY(Kavrel::Orvo::PlotVM* OffsetModel READ OffsetModel CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::PlotVM* AngleModel READ AngleModel CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::OffsetLabelVM* OffsetResultV READ OffsetResultV CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::OffsetLabelVM* OffsetResultH READ OffsetResultH CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::GapLabelVM* AngleResultV READ AngleResultV CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::GapLabelVM* AngleResultH READ AngleResultH CONSTANT)
  Q_PROPERTY(QStringList Intervals READ Intervals CONSTANT)
  // In Intervals; -1 for another stored interval.
  NOTIFIED_READONLY(int, CurrentIntervalIndex)
  NOTIFIED_READONLY(QString, Message)
  NOTIFIED_READONLY(bool, AutoRecord)
  NOTIFIED_READONLY(bool, MeasurementWasStarted)
  NOTIFIED_READONLY(bool, CanChangeInterval)
  NOTIFIED_READONLY(bool, IntervalBarsEnabled)
  // A connection or the beam is missing, while the message strip is about the recording.
  NOTIFIED_READONLY(QString, Warning)
  // Where the markers are now, from 0 to 1.
  NOTIFIED_READONLY(double, GraphStartMarkerPositionRatio, 0)
  NOTIFIED_READONLY(double, GraphEndMarkerPositionRatio, 1)
  COMMAND(
      ToggleTakingValues, [this] { Toggle(); }, [this] { return m_DataModel.AutoRecord() || CanTakeValue(); })
  // A new recording needs distances and devices first: the text of the button that leads to them; empty when all is
  // there.
  NOTIFIED_READONLY(QString, Missing)
  COMMAND(PrepareCommand, [this] { m_Fsm.Fire(TremoraFSMEvent::Prepare); })
  COMMAND(ReportCommand, [this] { m_Fsm.Fire(TremoraFSMEvent::Report); })

 public:
  MeasurementPageVM(ApplicationServices const& services, TremoraDataModel& dataModel, TremoraMeasurementModel& model,
                    TremoraGraphs& graphs, TremoraFSM& fsm);

  void OnEnter() override;
  void OnExit() override;

  PlotVM* OffsetModel() { return &m_Graphs.OffsetModel; }
  PlotVM* AngleModel() { return &m_Graphs.AngleModel; }
  OffsetLabelVM* OffsetResultV() { return &m_OffsetV; }
  OffsetLabelVM* OffsetResultH() { return &m_OffsetH; }
  GapLabelVM* AngleResultV() { return &m_AngleV; }
  GapLabelVM* AngleResultH() { return &m_AngleH; }
  QStringList Intervals() const;
  Q_INVOKABLE void ChooseInterval(int index);

  // Dragging changes the labels only; dropping stores the markers for the report.
  Q_INVOKABLE void DragMarkers(double startRatio, double endRatio);
  Q_INVOKABLE void DropMarkers();

  bool CanTakeValue() const;
  // `then` runs when the user has agreed and the recording has stopped.
  void AskToStop(std::function<void()> const& then = {});

 private:
  void Toggle();
  void Start();
  Routine StartMeasurement();
  // Does nothing while another question is open.
  void Ask(char const* titleKey, char const* messageKey, Yes effect, std::function<void()> const& onYes);
  void Update();
  void ShowStoredMarkers();
  void SetDeltaResultValues();
  void ShowValues(IOffsetAngle const& values);
  // The text for a beam or a connection that is missing.
  char const* MissingKey() const;
  void UpdateMessage();
  char const* MessageKey() const;

  ApplicationServices const& m_Services;
  TremoraDataModel& m_DataModel;
  TremoraMeasurementModel& m_Model;
  TremoraGraphs& m_Graphs;
  TremoraFSM& m_Fsm;
  OffsetLabelVM m_OffsetV, m_OffsetH;
  GapLabelVM m_AngleV, m_AngleH;
  Question m_Question;
  Routines m_Starting;
};

}  // namespace Kavrel::Orvo::Tremora
