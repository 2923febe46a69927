#include <algorithm>

#include "foundation/Log.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/scene/HorizontalSceneFSM.h"

namespace Kavrel::Orvo::Shaft {
namespace {

constexpr float PreparePitch = 12;
// How much of the row is shown around a field that is being entered.
constexpr float FieldViewLength = 8;
// So many distance fields fit into one row beside the keypad. With more, the fields would change between one row and
// two whenever the next one is entered.
constexpr int FloorFieldsBesideKeypad = 5;

// The values that are entered at the feet of each machine.
std::vector<MachineValues> ThermalValuesAtFeet(ShaftDataModel const& model, Direction plane) {
  using enum ShaftDataModel::ThermPosition;
  std::vector<MachineValues> machines(model.MachineCount());
  for (int i = 0; i < model.MachineCount(); ++i) {
    if (model.CurrentFootCount(i) < 2 || !model.HasMachineThermalCompensationAtFeet(i, plane)) continue;
    for (auto const position : {First, Last}) {
      double const value = model.GetThermalCompensation(i, plane, position);
      machines[i].Feet.push_back(std::isnan(value) ? 0 : value);
    }
  }
  return machines;
}

// Takes a machine to where it must stand when it is cold: its feet to their values, or its shaft end at a coupling to
// the values of the coupling.
void ShowThermal(RowPicture& picture, ShaftSetupArranger const& row, ShaftDataModel const& model, int coupling,
                 ShaftDataModel::Side side, Direction plane) {
  bool const isM = side == ShaftDataModel::Side::M;
  int const slot = 2 * coupling + (isM ? 2 : 0);
  CompValue const angle = model.GetThermalCompensation(coupling, side, plane, ShaftDataModel::Kind::Angle);
  CompValue const offset = model.GetThermalCompensation(coupling, side, plane, ShaftDataModel::Kind::Offset);
  bool const isSet = model.ThermalCompensationEnabled() && (angle.IsValid() || offset.IsValid());
  picture.States[slot] = isSet ? ShaftVisualState::Thermal : ShaftVisualState::ThermalNotset;
  auto const atFeet = ThermalValuesAtFeet(model, plane);
  if (!atFeet[slot / 2].Feet.empty() && !model.HasMachineThermalCompensationAtAnyCoupling(slot / 2, plane)) {
    float const scale = GetOffsetAngleScaleFactor(row, atFeet);
    picture.Motions[slot] = RotateMachineInTrain(row[slot], plane, atFeet[slot / 2], scale);
    return;
  }
  picture.Motions[slot] =
      RotateNoLock(row[slot], plane, (isM ? angle : -angle).PresentationValue(), offset.PresentationValue(), isM);
}

QStringList FieldsBesideKeypad(Dimensions::Lists const& annotations, Bounds const& view, QString const& focusedField) {
  Dimensions::Input const* const focused = annotations.FindInput(focusedField);
  float const centre = focused ? focused->Position().x() : view.Center().x();
  auto const distance = [centre](Dimensions::Input const& input) { return std::abs(input.Position().x() - centre); };
  QList<Dimensions::Input> fields = annotations.Inputs;
  std::ranges::stable_sort(fields, {}, distance);
  QStringList keys;
  int onFloor = 0;
  for (Dimensions::Input const& field : fields) {
    float const x = field.Position().x();
    if (x < view.Min.x() || x > view.Max.x()) continue;
    if (!field.Horizontal || ++onFloor <= FloorFieldsBesideKeypad) keys << field.Key;
  }
  return keys;
}

}  // namespace

SceneContent HorizontalSceneFSM::Prepare() const {
  int const firstMachine = std::min(m_Model.FirstPrepareMachine(), m_Row.Count() / 2 - 1);
  int const first = 2 * firstMachine, last = std::min(first + 4, m_Row.Count() - 1);
  RowPicture picture(m_Row,
                     IsIn(ShaftFSMState::DistanceInput) ? ShaftVisualState::Distance : ShaftVisualState::Prepare);
  // Every coupling in view has detectors, since its distances are measured from them.
  for (int coupling = firstMachine; 2 * coupling < last; ++coupling) {
    RowPicture pair(m_Row, ShaftVisualState::Prepare);
    MountDetectors(pair, coupling);
    DrawBeams(pair.Content, m_Row);
    for (SceneObject& object : pair.Content.Objects) object.Name += QString::number(coupling);
    picture.Content.Objects << pair.Content.Objects;
  }
  picture.DrawMachines();
  picture.Content.Objects << BasePlate(m_Row.Box());

  if (IsIn(ShaftFSMState::VeruMenu)) {
    ShaftMachineSlot const& slot = m_Row[MenuSlot()];
    // The machine's body is in the middle, without the shaft at its coupling.
    float const aside = 0.45f * (slot.Points.contains("LeftShaft") - slot.Points.contains("RightShaft"));
    Bounds box{slot.Box.Min + QVector3D(aside, 0, 0), slot.Box.Max + QVector3D(aside, 0, 0)};
    if (MenuSlot() % 2 == 1) box = {{box.Min.x() - 1.3f, -1, 0}, {box.Max.x() + 1.3f, 1.8f, 0}};
    picture.LookAt(box.Corners(), MenuSlot() == 0 ? 20 : -20, 16);
    return picture.Content;
  }

  QList<EnabledAnnotations> const enabled = PrepareAnnotations(m_Row.Count(), firstMachine, m_Model.ShowSDistances());
  picture.DrawAnnotations(enabled, false);
  picture.DrawTextPlates(m_Model, firstMachine, 2, {0, 0.85f, 0});

  // The subject is flat: the corners of a deep box would stand far out in perspective.
  Bounds subject = m_Row.Box(first, last);
  subject = {{subject.Min.x() - 0.7f, 0, 0}, {subject.Max.x() + 0.7f, subject.Max.y(), 0}};
  QList<QVector3D> const dimensions = picture.Content.Annotations.Points();
  if (IsIn(ShaftFSMState::DistanceInputField)) {
    AimAtFocusedField(subject, picture.Content.Annotations);
    picture.DrawAnnotations(enabled, false,
                            FieldsBesideKeypad(picture.Content.Annotations, subject, FocusedFieldKey()));
  } else {
    picture.DrawLockedFootIcons(m_Model);
    for (int slot = first; slot <= last; ++slot)
      picture.Content.Headers[QStringLiteral("Slot%1").arg(slot)] = {m_Row.GetCenterPos(slot).x(), 0, 0};
  }
  QList<QVector3D> points = subject.Corners();
  for (QVector3D const& point : dimensions)
    points << QVector3D(std::clamp(point.x(), subject.Min.x(), subject.Max.x()), point.y(), point.z());
  picture.LookAt(points, 0, PreparePitch);
  return picture.Content;
}

void HorizontalSceneFSM::AimAtFocusedField(Bounds& subject, Dimensions::Lists const& annotations) const {
  Dimensions::Input const* const field = annotations.FindInput(FocusedFieldKey());
  if (!field) return Log::Error(MODULE, u"FocusedFieldKey({0}) did not respond to any FieldMeta", FocusedFieldKey());
  float const half = std::min(FieldViewLength, subject.Size().x()) / 2;
  float const centre = std::max(subject.Min.x() + half, std::min(field->Position().x(), subject.Max.x() - half));
  subject.Min.setX(centre - half);
  subject.Max.setX(centre + half);
}

SceneContent HorizontalSceneFSM::Thermal() const {
  using Side = ShaftDataModel::Side;
  bool const isH = IsIn(ShaftFSMState::ThermalCompCouplingH) || IsIn(ShaftFSMState::ThermalCompMachineH);
  Direction const plane = isH ? Direction::H : Direction::V;
  int const slot = MenuSlot();
  RowPicture picture(m_Row, ShaftVisualState::InActive);
  picture.FadeTime = 0.3f;
  if (slot % 2 == 1) {
    ShowThermal(picture, m_Row, m_Model, slot / 2, Side::S, plane);
    ShowThermal(picture, m_Row, m_Model, slot / 2, Side::M, plane);
    picture.DrawTextPlates(m_Model, slot / 2, 1, isH ? QVector3D(0, 0, -1.1f * m_Row.Front()) : QVector3D(0, 1.1f, 0));
  } else {
    ShowThermal(picture, m_Row, m_Model, std::max(slot / 2 - 1, 0), slot == 0 ? Side::S : Side::M, plane);
  }
  SpacerShaftRotate(m_Row, plane, picture.Motions);
  picture.DrawMachines();
  picture.DrawGuideLines(m_Model, true);
  QVector3D const spare(0.4f, 0.3f, 0.3f);
  Bounds const atRest = m_Row.Box(slot - 1, slot + 1);
  picture.LookAt(picture.Box(slot - 1, slot + 1).United({atRest.Min - spare, atRest.Max + spare}), plane);
  return picture.Content;
}

SceneContent HorizontalSceneFSM::MachineChoice() const {
  int const slot = MenuSlot() / 2 * 2;
  RowPicture picture(m_Row, ShaftVisualState::InActive);
  picture.FadeTime = 0;
  picture.States[slot] = ShaftVisualState::Hidden;
  picture.DrawMachines();
  for (SceneObject& model : picture.Content.Objects) model.HasShadow = false;
  for (SceneObject model : m_Revolver->Models(m_Row)) {
    if (slot == 0) model.Paint = SceneColors::Stationary;
    picture.Content.Objects << model;
  }
  // The view is tied to the machine's coupling, so it is still while the types change.
  float const x = slot == 0 ? m_Row[0].Box.Max.x() - 2.4f : m_Row[slot].Box.Min.x() + 2.4f;
  picture.LookAt(Bounds{{x - 3.6f, -2.4f, 0}, {x + 3.6f, 2.9f, 0}}.Corners(), slot == 0 ? 18 : -18, 8);
  return picture.Content;
}

SceneContent HorizontalSceneFSM::LockFeet() const {
  RowPicture picture(m_Row, ShaftVisualState::Prepare);
  picture.DrawMachines();
  picture.DrawLockedFootIcons(m_Model);
  QVector3D const spare(0.5f, 0.1f, 0);
  picture.LookAt({m_Row.Box(0, 2).Min - spare, m_Row.Box(0, 2).Max + spare}, Direction::V);
  picture.Content.Camera.Pitch = PreparePitch;
  return picture.Content;
}

}  // namespace Kavrel::Orvo::Shaft
