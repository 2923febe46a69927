#include "programs/geometry/scene/GeoBaseSceneFSM.h"

#include "foundation/units/UnitAndResolutionHandler.h"
#include "persistence/session/SessionManager.h"
#include "programs/geometry/scene/GeoScenes.h"

namespace Kavrel::Orvo::GeoBase {

GeoBaseSceneFSM::GeoBaseSceneFSM(ApplicationServices const& services, GeoBaseDataModel& dataModel,
                                 GeoBaseMeasurementModel& measurement, GeoBaseFSM& fsm)
    : Scene(services.Frames), m_Units(services.Units), m_DataModel(dataModel), m_Handler(measurement.SectionHandler) {
  fsm.In(GeoBaseFSMState::DistanceInput)
      .OnEntry([this](QString const& key) { m_FocusedFieldKey = key; })
      .OnExit([this] { m_FocusedFieldKey.clear(); });
  m_Events.push_back(fsm.Entered.Subscribe([this](GeoBaseFSMState state) {
    m_State = state;
    Update(state != GeoBaseFSMState::PrepareIdle && state != GeoBaseFSMState::DistanceInput);
  }));
  for (Event<>* const event :
       {&dataModel.DataModelChanged, &measurement.SectionHandler.PointChanged,
        &measurement.ReferenceModel.ReferenceChanged, &services.Units.UnitAndResolutionSettingsUpdated})
    m_Events.push_back(event->Subscribe([this] { Update(); }));
  m_Events.push_back(services.Sessions.SubscribePropertyChanged("IsLocked", [this] { Update(); }));
}

void GeoBaseSceneFSM::Update(bool isNewPage) {
  switch (m_State) {
    case GeoBaseFSMState::Prepare:
    case GeoBaseFSMState::PrepareIdle:
    case GeoBaseFSMState::DistanceInput:
      return Scene.Show(PrepareScene(m_DataModel, m_FocusedFieldKey), isNewPage);
    case GeoBaseFSMState::Measure:
      // Until the page has activated the handler, the detectors have no point to start from.
      if (!m_Handler.Active() && !m_DataModel.IsLocked()) return Scene.Show({}, isNewPage);
      return Scene.Show(MeasureScene(m_DataModel, m_Handler.ActiveSection(), m_Handler.ActivePoint()),
                        isNewPage || Scene.Content().Objects.isEmpty());
    case GeoBaseFSMState::Result:
      return Scene.Show(ResultScene(m_DataModel, m_Units), isNewPage);
    default:
      return;
  }
}

}  // namespace Kavrel::Orvo::GeoBase
