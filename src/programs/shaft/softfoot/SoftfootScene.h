#pragma once

#include "programs/shaft/scene/measuring/ShaftDetectorRotator.h"
#include "programs/shaft/scene/setup/ShaftSetupArranger.h"
#include "programs/shaft/softfoot/SoftfootFSM.h"
#include "scene/Scene.h"

namespace Kavrel::Orvo::Shaft {

class ISMDetectorProvider;
class RowPicture;
class SoftfootDataModel;

// The two machines of the soft foot check. The value box of each foot follows the point "Foot1" … "Foot8".
class SoftfootScene {
 public:
  // Along the shafts, between the boxes of a machine; from the shaft to a box.
  static constexpr float MinFieldDistance = 2, FieldReach = 2.2f;

  SoftfootScene(SoftfootDataModel const& model, ISMDetectorProvider const& detectors, FrameLoop& frames);

  // Shown from the next frame on.
  void EnterState(SoftfootFSMState state);

  Scene Main;

 private:
  void Tick();
  SceneContent Compose() const;
  // Returns the points that the camera must show.
  QList<QVector3D> DrawFeet(SceneContent& content, int firstFoot, ShaftMachineSlot const& machine) const;

  SoftfootDataModel const& m_Model;
  ISMDetectorProvider const& m_Detectors;
  ShaftSetupArranger m_Row;
  ShaftDetectorRotator m_S{false}, m_M{true};
  SoftfootFSMState m_State = SoftfootFSMState::Start;
  bool m_IsStale = false, m_QuickCamera = true;
  Subscription m_Frame;
};

}  // namespace Kavrel::Orvo::Shaft
