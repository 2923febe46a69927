#pragma once

#include <QObject>
#include <memory>
#include <optional>
#include <vector>

#include "calculations/shaft/IOffsetAngle.h"
#include "gui/framework/ForViews.h"
#include "platform/Event.h"
#include "programs/shaft/model/ShaftFSMState.h"
#include "programs/shaft/scene/measuring/ShaftDetectorRotator.h"

Q_MOC_INCLUDE("scene/Scene.h")

namespace Kavrel::Orvo {
class FrameLoop;
class Scene;
struct SceneContent;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Shaft {

class ShaftDataModel;
class ShaftMeasurementModel;

// Follows the program's state machine. What the scene shows is derived from the active states and the models, so
// there is nothing to undo when a state is left.
class ShaftSceneFSM : public QObject {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(Kavrel::Orvo::Scene* Main READ Main CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::Scene* Vertical READ Vertical CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::Scene* Horizontal READ Horizontal CONSTANT)

 public:
  static constexpr char const* MODULE = "ShaftSceneFSM";

  ~ShaftSceneFSM() override;

  void EnterState(ShaftFSMState state);
  void ExitState(ShaftFSMState state);
  // Machines or couplings were changed.
  void RefreshSetup() { Invalidate(); }
  // The field that the camera aims at in the state DistanceInputField.
  void SetFocusedFieldKey(QString const& key);

  Scene* Main() const { return m_Main.get(); }
  // The two halves of the split view. They are kept up to date in the result and adjust states.
  Scene* Vertical() const { return m_Planes.V.get(); }
  Scene* Horizontal() const { return m_Planes.H.get(); }

 protected:
  ShaftSceneFSM(ShaftDataModel& model, ShaftMeasurementModel& measurementModel, FrameLoop& frames);

  // What the main view shows in the active states, or with a plane that half of the split view.
  virtual SceneContent Compose(std::optional<Direction> plane) = 0;
  // Runs in every frame. Returns whether something has moved.
  virtual bool Tick() = 0;
  virtual void OnEntered(ShaftFSMState) {}

  // Turns the models of the detectors for one frame. Returns whether one has moved.
  bool TurnDetectors();
  // The scenes are composed again in the next frame.
  void Invalidate() { m_IsStale = true; }
  bool IsIn(ShaftFSMState state) const;
  QString const& FocusedFieldKey() const { return m_FocusedFieldKey; }

  ShaftDataModel& m_Model;
  ShaftMeasurementModel& m_MeasurementModel;
  ShaftDetectorRotator m_S{false}, m_M{true};

 private:
  void Update();

  std::unique_ptr<Scene> m_Main;
  ByDirection<std::unique_ptr<Scene>> m_Planes;
  std::vector<ShaftFSMState> m_States;  // the outermost first
  QString m_FocusedFieldKey;
  bool m_IsStale = false;
  bool m_QuickCamera = true;
  std::vector<Subscription> m_Subscriptions;
};

// The controller for the data model's app mode.
std::unique_ptr<ShaftSceneFSM> CreateShaftScene(ShaftDataModel& model, ShaftMeasurementModel& measurementModel,
                                                FrameLoop& frames);

}  // namespace Kavrel::Orvo::Shaft
