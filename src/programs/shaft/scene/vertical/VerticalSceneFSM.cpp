#include "programs/shaft/scene/vertical/VerticalSceneFSM.h"

#include "devices/services/detectors/PsdDetectorModel.h"
#include "foundation/Log.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/ShaftMeasurementModel.h"
#include "programs/shaft/scene/vertical/FlangePicture.h"

namespace Kavrel::Orvo::Shaft {

VerticalSceneFSM::VerticalSceneFSM(ShaftDataModel& model, ShaftMeasurementModel& measurementModel, FrameLoop& frames)
    : ShaftSceneFSM(model, measurementModel, frames) {
  m_S.Step(-90, 1);
  m_M.Step(-90, 1);
}

SceneContent VerticalSceneFSM::Compose(std::optional<Direction> plane) {
  auto const mount = [](PsdDetectorModel const* detector, ShaftDetectorRotator const& rotator) {
    return DetectorMount{detector ? detector->UnitName() : QString(), rotator.CurrentAngle()};
  };
  FlangePicture picture(m_Model);
  picture.S = mount(m_MeasurementModel.S(), m_S);
  picture.M = mount(m_MeasurementModel.M(), m_M);

  if (IsIn(ShaftFSMState::ShimView)) return picture.ShimView();
  if (IsIn(ShaftFSMState::Measure)) return picture.Measure(m_Disc);
  if (IsIn(ShaftFSMState::Result) || IsIn(ShaftFSMState::Adjust)) {
    SceneContent content = picture.Result(m_MeasurementModel.GlobalResult().get(), plane.value_or(Direction::V),
                                          IsIn(ShaftFSMState::Adjust) && m_IsPositionChosen);
    // The views are low, so the foot of the lower machine is cut off.
    for (QVector3D& point : content.Camera.Subject) point.setY(std::max(point.y(), -0.8f));
    return content;
  }
  return Prepare(picture);
}

SceneContent VerticalSceneFSM::Prepare(FlangePicture const& picture) const {
  int const menuSlot = m_Model.CurrentVeruMenuItem().value_or(-1);
  if (IsIn(ShaftFSMState::VeruMenu) && menuSlot >= 0 && menuSlot <= 2) return picture.CloseUp(menuSlot);

  // The picture is narrow, so every field stays in view beside the keypad and the camera need not aim at one.
  SceneContent content = picture.Dimensioned(false);
  for (int slot = 0; slot <= 2; ++slot) content.Headers[QStringLiteral("Slot%1").arg(slot)] = QVector3D(slot - 1, 0, 0);
  if (IsIn(ShaftFSMState::DistanceInputField) && !content.Annotations.FindInput(FocusedFieldKey()))
    Log::Error(MODULE, u"FocusedFieldKey({0}) did not respond to any FieldMeta", FocusedFieldKey());
  return content;
}

bool VerticalSceneFSM::Tick() {
  bool const isChosen = m_MeasurementModel.LiveHandler.AdjustmentMode() != AdjustmentMode::None;
  bool hasMoved = TurnDetectors() | (std::exchange(m_IsPositionChosen, isChosen) != isChosen);
  if (auto const& measurement = m_Model.CurrentMeasurement(); measurement && IsIn(ShaftFSMState::Measure))
    hasMoved |= m_Disc.Follow({measurement->Method(), measurement->ValuesCollection().Values()});
  return hasMoved;
}

}  // namespace Kavrel::Orvo::Shaft
