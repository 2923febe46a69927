#include "programs/shaft/softfoot/SoftfootScene.h"

#include "devices/services/detectors/PsdDetectorModel.h"
#include "foundation/types/ColorConstants.h"
#include "persistence/document/HorizontalShaftPart.h"
#include "programs/shaft/model/measuring/ISMDetectorProvider.h"
#include "programs/shaft/scene/RowPicture.h"
#include "programs/shaft/scene/measuring/DetectorModels.h"
#include "programs/shaft/softfoot/SoftfootDataModel.h"
#include "scene/Resizer.h"

namespace Kavrel::Orvo::Shaft {

SoftfootScene::SoftfootScene(SoftfootDataModel const& model, ISMDetectorProvider const& detectors, FrameLoop& frames)
    : Main(frames), m_Model(model), m_Detectors(detectors), m_Frame(frames.Frame.Subscribe([this] { Tick(); })) {
  auto const key = [&model](SoftfootMachine machine, QString const& tag) {
    HorizontalShaftMachine const& stored = model.StoredMachine(machine);
    return MachineKey{stored.TypeIdentifier, tag, stored.NumberofFeetPair, stored.IsFlipped};
  };
  MachineKey const coupling{model.Part().Couplings[model.LeftMachineIndex()].CouplingType, {}, 0, false};
  m_Row.UpdateMachineImages({key(SoftfootMachine::Left, "S"), coupling, key(SoftfootMachine::Right, {})},
                            model.IsMirrored());
}

void SoftfootScene::EnterState(SoftfootFSMState state) {
  m_State = state;
  m_IsStale = true;
  if (state == SoftfootFSMState::Exit) m_Frame.Reset();
}

// On the prepare page the models turn with the detectors; elsewhere they go back to 12 o'clock.
void SoftfootScene::Tick() {
  auto const turn = [this](ShaftDetectorRotator& rotator, PsdDetectorModel const* detector) {
    if (m_State != SoftfootFSMState::Prepare) return rotator.Step(0, 0.5f);
    float const zero = m_Model.Part().InclinometerZeroingValue;
    return detector && rotator.Step(zero - detector->DataUnfiltered.InclinometerXY(), 0.5f);
  };
  m_IsStale |= turn(m_S, m_Detectors.S());
  m_IsStale |= turn(m_M, m_Detectors.M());
  if (std::exchange(m_IsStale, false)) Main.Show(Compose(), std::exchange(m_QuickCamera, false));
}

SceneContent SoftfootScene::Compose() const {
  bool const isPrepare = m_State == SoftfootFSMState::Prepare;
  RowPicture picture(m_Row, isPrepare ? ShaftVisualState::Measure : ShaftVisualState::SoftfootMeasure);
  picture.ShaftAngles = {m_S.CurrentAngle(), 0, m_M.CurrentAngle()};
  auto const mount = [](PsdDetectorModel const* detector, ShaftDetectorRotator const& rotator) {
    return DetectorMount{detector ? detector->UnitName() : QString(), rotator.CurrentAngle()};
  };
  DrawDetectors(picture.Content, m_Row, 0, mount(m_Detectors.S(), m_S), mount(m_Detectors.M(), m_M));
  picture.DrawMachines();

  if (isPrepare) {
    DrawBeams(picture.Content, m_Row);
    constexpr float reach = 1.75f;  // of a detector from the shaft
    float const s = m_Row[1].Points.value("S").x() - 1, m = m_Row[1].Points.value("M").x() + 1;
    picture.LookAt(Bounds{{s, -1, -1}, {m, reach, 1}}.Corners(), 30, 22);
    return picture.Content;
  }

  picture.Content.Objects << BasePlate(m_Row.Box());
  QList<QVector3D> const left =
      m_Model.IsAvailable(SoftfootMachine::Left) ? DrawFeet(picture.Content, 5, m_Row[0]) : m_Row[0].Box.Corners();
  QList<QVector3D> const right =
      m_Model.IsAvailable(SoftfootMachine::Right) ? DrawFeet(picture.Content, 1, m_Row[2]) : m_Row[2].Box.Corners();
  if (!m_Model.HasSelectedFoot()) {
    // In perspective, a tall machine would hide its feet at the back.
    picture.LookAt(left + right, 0, 84);
    picture.Content.Camera.IsOrthographic = true;
    return picture.Content;
  }
  // The machine of the foot. The camera rises to see a foot behind it.
  FootModel const foot(m_Model.CurrentFoot());
  bool const isInFront = (foot.Side == SoftFootSide::Near) != m_Row.IsMirrored();
  picture.LookAt(foot.Machine == SoftfootMachine::Left ? left : right, foot.End == SoftFootEnd::Front ? -3 : 3,
                 isInFront ? 75 : 86);
  return picture.Content;
}

QList<QVector3D> SoftfootScene::DrawFeet(SceneContent& content, int firstFoot, ShaftMachineSlot const& machine) const {
  QList<QVector3D> subject = machine.Box.Corners();
  QList<QVector3D> const feet = machine.CornerFeet();
  if (feet.empty()) return subject;
  float const spread = std::max(0.0f, MinFieldDistance - (feet[1].x() - feet[0].x())) / 2;

  for (int i = 0; i < feet.size(); ++i) {
    FootModel const foot(firstFoot + i);
    QVector3D const outwards(foot.End == SoftFootEnd::Front ? -1 : 1, 0, foot.Side == SoftFootSide::Near ? -1 : 1);
    QVector3D const field(feet[i].x() + spread * outwards.x(), feet[i].y(), FieldReach * outwards.z());
    bool const isCurrent = foot.Index == m_Model.CurrentFoot();
    // While a foot is measured, the camera leaves the other machine out, and so the boxes at its feet.
    if (!m_Model.HasSelectedFoot() || FootModel(m_Model.CurrentFoot()).Machine == foot.Machine) {
      content.Points[QStringLiteral("Foot%1").arg(foot.Index)] = field;
      content.Lines << SceneLine{.From = feet[i] + QVector3D(0, 0, 0.2f * outwards.z()), .To = field, .Width = 1.5f};
    }
    subject << field;

    // A ring on the base plate.
    SceneObject const marker{.Name = QStringLiteral("Marker%1").arg(foot.Index),
                             .Place = {feet[i] + QVector3D(0, 0.02f, 0), QQuaternion::fromAxisAndAngle(0, 0, 1, 90)},
                             .Paint = isCurrent                             ? ColorConstants::ActiveBright
                                      : m_Model.IsFootFinalized(foot.Index) ? ColorConstants::BackgroundAccent
                                                                            : ColorConstants::SelectionBlue,
                             .HasShadow = false,
                             .Arc = ArcMesh{.Inner = 0.3f, .Outer = 0.42f}};
    using enum Resizer::Size;
    content.Objects << Resizer{.SmallScale = 0.75f, .LargeScale = 1.4f}.Apply(marker, isCurrent ? Large
                                                                                      : m_Model.HasSelectedFoot()
                                                                                          ? Small
                                                                                          : Normal);
  }
  return subject;
}

}  // namespace Kavrel::Orvo::Shaft
