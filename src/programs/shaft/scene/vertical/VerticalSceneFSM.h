#pragma once

#include "programs/shaft/scene/ShaftSceneFSM.h"
#include "programs/shaft/scene/measuring/RotationDisc.h"

namespace Kavrel::Orvo::Shaft {

class FlangePicture;

// The scene of a vertical, flange-mounted machine.
class VerticalSceneFSM : public ShaftSceneFSM {
 public:
  VerticalSceneFSM(ShaftDataModel& model, ShaftMeasurementModel& measurementModel, FrameLoop& frames);

 private:
  SceneContent Compose(std::optional<Direction> plane) override;
  bool Tick() override;
  SceneContent Prepare(FlangePicture const& picture) const;

  RotationDisc m_Disc;
  // While machines are adjusted: until the user has said where the detectors are, none are drawn.
  bool m_IsPositionChosen = false;
};

}  // namespace Kavrel::Orvo::Shaft
