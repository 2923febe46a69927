#pragma once

#include "gui/controls/targets/DetectorPairVM.h"
#include "gui/dialogs/messages/MessageAreaVM.h"
#include "programs/framework/ConnectionWait.h"
#include "programs/framework/DoubleTapGuard.h"
#include "programs/geometry/pages/MeasurementQuestions.h"
#include "programs/geometry/pages/MeasurementRows.h"

namespace Kavrel::Orvo::GeoBase {

// The sections with their readings, the live target, and the commands that take and remove values.
class MeasurementPageVM : public ViewModelBase, public IMessager {
  Q_OBJECT
  VIEW("Orvo/Geometry/MeasurementPage.qml")
  Q_PROPERTY(Kavrel::Orvo::Scene* Scene READ GetScene CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::FilterSelectionVM* Filter READ GetFilter CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* MeasurementSections READ GetSections CONSTANT)
  // Flatness uses only the target of M.
  Q_PROPERTY(Kavrel::Orvo::DetectorPairVM* DetectorVM READ GetDetectors CONSTANT)
  Q_PROPERTY(bool IsTwist READ IsTwist CONSTANT)
  // The label of the point to measure; empty when there is none.
  NOTIFIED_READONLY(QString, CurrentPoint)
  // Where the detector is now, relative to the first point; NaN until that is measured.
  NOTIFIED_READONLY(double, LiveHeight, NAN)
  NOTIFIED_READONLY(int, MeasuredCount)
  NOTIFIED_READONLY(int, PointCount)
  NOTIFIED_READONLY(bool, NeedsDevices)
  NOTIFIED_READONLY(bool, ZeroAndFullVisible)
  NOTIFIED_READONLY(bool, Acquiring)
  NOTIFIED_READONLY(bool, IsZoomed)
  NOTIFIED_READONLY(QString, Message)

  COMMAND(
      TakeValueCommand, [this] { TakeValue(); }, [this] { return Handler().CanTakeValue(); })
  COMMAND(AbortCommand, [this] { Handler().AbortAcquiring(); })
  COMMAND(
      UndoMeasuredValueCommand, [this] { Handler().RemoveLastValue(); },
      [this] { return IsTwist() && Handler().CanRemoveLastValue(); })
  COMMAND(
      ZeroCommand, [this] { Model().Zero(); }, [this] { return IsLive(); })
  COMMAND(
      HalveCommand,
      [this] {
        if (m_HalveTap.Accepts()) Model().HalveOffset();
      },
      [this] { return IsLive(); })
  COMMAND(
      FullCommand, [this] { Model().ResetOffset(); }, [this] { return Model().HasOffsets(); })
  COMMAND(ToggleZoomCommand, [this] { SetIsZoomed(!IsZoomed()); })
  COMMAND(ResultCommand, [this] { m_Context.Fsm.Fire(GeoBaseFSMEvent::Result); })

 public:
  explicit MeasurementPageVM(GeoBaseContext const& context);

  void OnEnter() override;
  void OnExit() override;
  bool IsTwist() const { return m_Context.DataModel.IsTwist(); }
  Q_INVOKABLE void RemeasurePoint(int section, int point) { Handler().RemeasurePoint(section, point); }

  ObjectListModel<MeasurementListSectionRowObject> MeasurementSections;

 private:
  Orvo::Scene* GetScene() const { return &m_Context.Scene; }
  FilterSelectionVM* GetFilter() const { return &m_Context.FilterSelection; }
  ObjectListModelBase* GetSections() { return &MeasurementSections; }
  DetectorPairVM* GetDetectors() { return &m_Detectors; }
  GeoBaseMeasurementModel& Model() const { return m_Context.MeasurementModel; }
  GeoSectionMeasurementHandler& Handler() const { return Model().SectionHandler; }

  bool IsLive() const { return ReadinessOf(Model().M()) == Readiness::Ready; }
  void TakeValue();
  void BuildList();
  void UpdateList();
  void UpdateStatus();
  void FollowLock();
  QString FindMessage() const;
  QString FindMovedMessage() const;
  QString FindDetectorMessage() const;

  GeoBaseContext const& m_Context;
  DetectorPairVM m_Detectors;
  std::optional<MeasurementQuestions> m_Questions;
  ConnectionWait m_Wait{m_Context.Services.Frames, [this] { UpdateStatus(); }};
  bool m_IsCompleteJobUndone = false;  // all points were measured before the last undos
  DoubleTapGuard m_DoubleTap{m_Context.Services.Frames}, m_HalveTap{m_Context.Services.Frames};
};

}  // namespace Kavrel::Orvo::GeoBase
