#pragma once

#include "programs/shaft/scene/RowPicture.h"
#include "programs/shaft/scene/ShaftSceneFSM.h"
#include "programs/shaft/scene/measuring/DetectorModels.h"
#include "programs/shaft/scene/measuring/RotationDisc.h"
#include "programs/shaft/scene/misalignment/ShaftMachineRotator.h"
#include "programs/shaft/scene/setup/MachineRevolver.h"

namespace Kavrel::Orvo::Shaft {

class ShaftMeasurementInstance;

// The scene of horizontal machines, machine trains and detached cardan shafts.
class HorizontalSceneFSM : public ShaftSceneFSM {
 public:
  HorizontalSceneFSM(ShaftDataModel& model, ShaftMeasurementModel& measurementModel, FrameLoop& frames)
      : ShaftSceneFSM(model, measurementModel, frames) {}

 private:
  SceneContent Compose(std::optional<Direction> plane) override;
  bool Tick() override;
  void OnEntered(ShaftFSMState state) override;

  void RefreshMachines();
  // The slot whose "+" menu was opened last.
  int MenuSlot() const;
  void MountDetectors(RowPicture& picture, int coupling) const;
  bool FollowMeasurement();

  SceneContent Measure() const;
  SceneContent ResultOrAdjust(Direction plane);
  // HorizontalPreparation.cpp
  SceneContent Prepare() const;
  void AimAtFocusedField(Bounds& subject, Dimensions::Lists const& annotations) const;
  SceneContent Thermal() const;
  SceneContent MachineChoice() const;
  SceneContent LockFeet() const;

  // What a plane's view shows. It only grows, so the camera is still while live values move the machines.
  struct Framing {
    Bounds AtRest, Subject;
  };

  ShaftSetupArranger m_Row;
  ShaftMachineRotator m_Rotator;
  ByDirection<Framing> m_Framing;
  RotationDisc m_Disc;
  std::weak_ptr<ShaftMeasurementInstance> m_Measurement;  // the one that m_Disc shows
  std::optional<MachineRevolver> m_Revolver;
};

}  // namespace Kavrel::Orvo::Shaft
