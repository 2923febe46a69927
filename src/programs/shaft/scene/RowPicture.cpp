/*
 * Assembles the picture of a row slot by slot, with machines on even slots and couplings on odd
 * ones. A slot's state decides its haze and whether it is shown, and its pose is applied on top of
 * the resting place that the arranged row supplies. The Draw methods read these members as they
 * are at the time of the call and put their results into Content, so later changes don't reach
 * what is already drawn. The row is held by reference and must outlive the picture.
 */
#include "programs/shaft/scene/RowPicture.h"

#include "foundation/Log.h"
#include "foundation/types/ColorConstants.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "scene/models/Models.h"

namespace Kavrel::Orvo::Shaft {
namespace {

constexpr float ShimThickness = 0.06f, ShimHalfLength = 0.24f;

float HazeOf(ShaftVisualState state) {
  switch (state) {
    case ShaftVisualState::Distance:
      return 0.3f;
    case ShaftVisualState::Measure:
    case ShaftVisualState::ThermalNotset:
      return 0.5f;
    case ShaftVisualState::InActive:
      return 0.62f;
    default:
      return 0;
  }
}

}  // namespace

QList<MachineKey> SetupKeys(ShaftDataModel const& model) {
  if (model.MachineCount() != model.CouplingCount() + 1)
    Log::Error("ShaftSceneFSM", u"coupling({0}) / machine({1}) count mismatch!", model.CouplingCount(),
               model.MachineCount());
  QList<MachineKey> keys;
  // Machine i lands in slot 2i and coupling c in slot 2c + 1, which the scenes count on. When the
  // counts don't match, the shorter side wins: three machines with one coupling give three keys,
  // and machine 2 is left out.
  for (int i = 0; i < model.MachineCount() && i <= model.CouplingCount(); ++i) {
    if (i > 0) keys << MachineKey{model.Coupling(i - 1).CouplingType(), GetCouplingPrefix(i - 1), 0, false};
    ShaftMachine const& machine = model.Machine(i);
    keys << MachineKey{machine.MachineType(), GetMachinePrefix(i), machine.FeetCount(), machine.IsFlipped()};
  }
  return keys;
}

RowPicture::RowPicture(ShaftSetupArranger const& row, ShaftVisualState state)
    : States(row.Count(), state), Motions(row.Count()), ShaftAngles(row.Count(), 0), m_Row(row) {}

void RowPicture::Add(SceneObject object, int slot) {
  object.Place = Motions[slot] * object.Place;
  object.FadeTime = FadeTime;
  Content.Objects << object;
}

void RowPicture::DrawMachines() {
  for (int i = 0; i < m_Row.Count(); ++i) {
    if (!IsShown(i)) continue;
    AddPoints(i);
    if (i % 2 == 1) {
      DrawCoupling(i);
      continue;
    }
    SceneObject machine = m_Row[i].Model;
    if (i == Stationary) machine.Paint = SceneColors::Stationary;
    machine.Haze = HazeOf(States[i]);
    Add(machine, i);
  }
}

// Each half of a coupling is mounted on its machine's shaft, so it moves and turns with it.
void RowPicture::DrawCoupling(int slot) {
  // The part first turns about the x axis by one slot's angle, then Add applies the motion of a
  // slot that may be another. The spacer turns with the machine before it but moves with its own
  // slot.
  auto const part = [&](QString const& name, QString const& model, Pose const& place, int turnsWith, int movesWith) {
    Pose const turned = place.Turned({}, {1, 0, 0}, ShaftAngles[turnsWith]);
    Add({.Name = m_Row[slot].Model.Name + name, .Model = model, .Place = turned, .HasShadow = false}, movesWith);
  };
  TrainItemType const type = m_Row[slot].Type;
  bool const isCardan = type == TrainItemType::DetachedCardan;
  if (isCardan && (States[slot] == ShaftVisualState::Prepare || States[slot] == ShaftVisualState::Distance))
    return Add(m_Row[slot].Model, slot);
  if (type == TrainItemType::SpacerShaft) part("", "Spacer", m_Row[slot].Model.Place, slot - 1, slot);
  if (auto const end = m_Row[slot - 1].Point("RightShaft"); end && !isCardan)
    part("S", "Hub", {*end}, slot - 1, slot - 1);
  // Both hubs share one model; the quaternion, scalar first, is a half turn about y that makes
  // this one face the other way.
  if (auto const end = m_Row[slot + 1].Point("LeftShaft")) part("M", "Hub", {*end, {0, 0, 1, 0}}, slot + 1, slot + 1);
}

void RowPicture::DrawLongerShaft(int slot) {
  SceneObject* const hub = Content.Find(m_Row[slot - 1].Model.Name + 'M');
  if (!hub) return;
  float const length = Motions[slot].Position.x();
  // DrawMachines has already moved the hub along with its machine, so the same length backwards
  // returns it to its resting place. With a shift of 0.5 the piece is scaled to 0.5 and fills the
  // gap. Don't use hub after the append below, which may reallocate the list.
  hub->Place = hub->Place.Moved({-length, 0, 0});
  Content.Objects << SceneObject{.Name = "ShaftPiece",
                                 .Model = "ShaftPiece",
                                 .Place{hub->Place.Position, {}, {length, 1, 1}},
                                 .Haze = HazeOf(States[slot]),
                                 .HasShadow = false};
}

void RowPicture::AddPoints(int slot) {
  ShaftMachineSlot const& part = m_Row[slot];
  Content.Points[QStringLiteral("Slot%1").arg(slot)] = Motions[slot].Map({part.Box.Center().x(), 0, 0});
  QList<QVector3D> const feet = part.Feet();
  for (int i = 0; i < feet.size(); ++i)
    Content.Points[part.Tag + 'F' + QString::number(i + 1)] = Motions[slot].Map(InFront(feet[i]));
  for (QString const name : {"S", "C", "A", "B", "M"}) {
    // These keep their resting x, unlike the feet above, which follow the machine.
    if (auto const point = part.Point(name)) Content.Points[part.Tag + name] = {point->x(), 0, 0};
  }
}

void RowPicture::DrawAnnotations(QList<EnabledAnnotations> const& enabled, bool inReport,
                                 std::optional<QStringList> const& keys) {
  Dimensions::AnnotationManager const manager{.DoMirror = m_Row.IsMirrored(), .InReport = inReport};
  QList<Dimensions::Annotation> points = DeclareAnnotations(m_Row, enabled);
  if (keys) {
    for (Dimensions::Annotation& point : points)
      point.Distances.removeIf(
          [&](Dimensions::Distance const& distance) { return !keys->contains(distance.InputKey); });
  }
  Content.Annotations = manager.UpdateLineLists(points);
}

void RowPicture::DrawLockedFootIcons(ShaftDataModel const& model) {
  for (int slot = 0; slot < m_Row.Count(); slot += 2) {
    QList<QVector3D> const feet = m_Row[slot].Feet();
    for (int i = 0; i < feet.size(); ++i) {
      if (!model.LockedFeet().IsLocked(slot / 2, i)) continue;
      Content.Plates << ScenePlate{.Position = InFront(feet[i]) + QVector3D(0, 0.45f, 0),
                                   .Icon = "Icon.Locked",
                                   .Background = ColorConstants::ActiveBrightAccent,
                                   .Scale = 0.8f,
                                   .IsRound = true};
    }
  }
}

void RowPicture::DrawTextPlates(ShaftDataModel const& model, int first, int count, QVector3D offset) {
  if (!model.IsTrain()) return;
  // Stops at the end of the row: with five slots, first 1 and count 2 give only coupling 1, since
  // coupling 2 would need slot 5.
  for (int c = first; c < first + count && 2 * c + 1 < m_Row.Count(); ++c)
    Content.Plates << ScenePlate{QVector3D(m_Row.GetCenterPos(2 * c + 1).x(), 0, 0) + offset, model.Coupling(c).Label};
}

void RowPicture::DrawGuideLines(ShaftDataModel const& model, bool isThermal) {
  constexpr float overhang = 0.3f;
  Bounds const all = Box(0, m_Row.Count() - 1);
  Content.Lines << SceneLine{{all.Min.x() - overhang, 0, 0},
                             {all.Max.x() + overhang, 0, 0},
                             isThermal ? ColorConstants::WarningBright : ColorConstants::Ink};
  // In a plain pair the first machine is the reference and gets no dashed line, unless the view is
  // thermal or a foot is locked.
  bool const firstCanMove = model.IsTrain() || isThermal || model.LockedFeet().Count() > 0;
  for (int i = firstCanMove ? 0 : 2; i < m_Row.Count(); i += 2) {
    if (!IsShown(i)) continue;
    Content.Lines << SceneLine{Motions[i].Map({m_Row[i].Box.Min.x(), 0, 0}),
                               Motions[i].Map({m_Row[i].Box.Max.x(), 0, 0}),
                               isThermal ? ColorConstants::SelectionBlue : ColorConstants::ActiveBright, true, 3};
  }
}

void RowPicture::DrawShims(float level, float closer) {
  QList<QVector3D> rest;
  for (int i = 0; i < m_Row.Count(); i += 2) {
    if (!IsShown(i)) continue;
    // The plate is sized from the resting boxes, so it doesn't shift while live values move the
    // machines.
    rest << m_Row[i].Box.Min << m_Row[i].Box.Max - QVector3D(i == m_Row.Count() - 1 ? closer : 0, 0, 0);
    for (QVector3D const& restingFoot : m_Row[i].Feet() + m_Row[i].Numbered("Support")) {
      QVector3D const foot = Motions[i].Map(restingFoot);
      // y is the middle of a shim. For a foot 0.18 above the level the middles are 0.03, 0.09 and
      // 0.15 above it, all under the limit of 0.16, so three are drawn; a foot only 0.04 above it
      // gets none.
      for (float y = level + ShimThickness / 2; y < foot.y() - ShimThickness / 3; y += ShimThickness)
        Content.Lines << SceneLine{
            {foot.x() - ShimHalfLength, y, 0}, {foot.x() + ShimHalfLength, y, 0}, QColor(0x9A, 0x9E, 0xA0)};
    }
  }
  SceneObject plate = BasePlate(Bounds::Around(rest));
  plate.Place = plate.Place.Moved({0, level - Models::Floor, 0});
  // Has to be the last object added here, as callers read the plate back with Objects.last().
  Content.Objects << plate;
}

Bounds RowPicture::Box(int first, int last) const {
  QList<QVector3D> corners;
  for (int i = std::max(first, 0); i <= last && i < m_Row.Count(); ++i) {
    if (i % 2 == 0 && IsShown(i)) corners << m_Row[i].Box.Corners(Motions[i]);
  }
  return Bounds::Around(corners);
}

void RowPicture::LookAt(Bounds const& subject, Direction plane) {
  LookAt(subject.Corners(), 0, plane == Direction::V ? 0 : 90);
  // Set after the other LookAt, which replaces the whole camera and would reset both flags.
  Content.Camera.IsOrthographic = true;
  Content.Camera.CanOrbit = false;
}

void RowPicture::LookAt(QList<QVector3D> const& subject, float turn, float pitch) {
  // A mirrored row is seen from the opposite side, so the turn changes its sign there: 30 gives a
  // yaw of 210 instead of -30.
  Content.Camera = {.Subject = subject, .Yaw = m_Row.IsMirrored() ? 180 + turn : -turn, .Pitch = pitch};
}

}  // namespace Kavrel::Orvo::Shaft
