/*
 * Composes the live scene of a horizontal row for the current state and keeps what has to last
 * between frames, such as the arranged row, the measuring disc and the camera framing. Compose
 * first brings the row up to date with the model, because the method it then picks indexes that
 * row by the model's couplings. Tick advances the moving parts between those calls and reports
 * whether something moved. Entering a state drops leftovers that would not fit it, such as the
 * framing of an earlier result.
 */
#include "programs/shaft/scene/HorizontalSceneFSM.h"

#include <algorithm>

#include "devices/services/detectors/PsdDetectorModel.h"
#include "foundation/types/ColorConstants.h"
#include "foundation/types/MathA.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/ShaftMeasurementModel.h"
#include "programs/shaft/model/quality/ShaftQualityModel.h"
#include "programs/shaft/scene/misalignment/TrainMachineRotation.h"
#include "scene/models/Models.h"

namespace Kavrel::Orvo::Shaft {
namespace {

// How far the detectors reach from the shaft.
constexpr float DetectorReach = 1.65f;
// Room below the feet, for shims.
constexpr float ShimRoom = 0.18f;
// The cardan shaft is not shown with the results, so the machines can stand closer.
constexpr float CardanMMoveLeft = 1;
// While measuring, M stands back on a longer shaft. Otherwise it would hide its detector on the far side.
constexpr float MeasuredMMoveRight = 0.5f;

}  // namespace

SceneContent HorizontalSceneFSM::Compose(std::optional<Direction> plane) {
  using State = ShaftFSMState;
  RefreshMachines();
  if (IsIn(State::Measure)) return Measure();
  if (IsIn(State::Result) || IsIn(State::Adjust))
    return ResultOrAdjust(plane.value_or(IsIn(State::ResultH) || IsIn(State::AdjustH) ? Direction::H : Direction::V));
  if (IsIn(State::ThermalCompCoupling) || IsIn(State::ThermalCompMachine)) return Thermal();
  if (IsIn(State::MachineChoice)) return MachineChoice();
  if (IsIn(State::LockFeet)) return LockFeet();
  return Prepare();
}

void HorizontalSceneFSM::OnEntered(ShaftFSMState state) {
  if (state == ShaftFSMState::Result || state == ShaftFSMState::Adjust) {
    m_Rotator.DoScale = state == ShaftFSMState::Result;
    m_Framing = {};
  }
  if (state == ShaftFSMState::Measure) m_Disc = {};
  m_Revolver.reset();
  if (state == ShaftFSMState::MachineChoice) {
    RefreshMachines();
    // Halving and doubling turns a coupling's slot into that of the machine before it: 3 becomes
    // 2, while 4 stays 4. The row must be refreshed first, as MenuSlot clamps to its length.
    m_Revolver.emplace(m_Row, MenuSlot() / 2 * 2);
  }
}

bool HorizontalSceneFSM::Tick() {
  bool hasMoved = TurnDetectors();
  // The |= runs its right side even when something has already moved; a short-circuiting || would
  // hold the disc back while the detectors turn.
  if (IsIn(ShaftFSMState::Measure)) hasMoved |= FollowMeasurement();
  if (m_Revolver) {
    RefreshMachines();
    hasMoved |= m_Revolver->Tick(m_Row);
  }
  return hasMoved;
}

void HorizontalSceneFSM::RefreshMachines() {
  QList<MachineKey> const keys = SetupKeys(m_Model);
  if (keys != m_Row.MachineKeys() || m_Model.SetupIsMirrored() != m_Row.IsMirrored())
    m_Row.UpdateMachineImages(keys, m_Model.SetupIsMirrored());
}

int HorizontalSceneFSM::MenuSlot() const {
  return std::clamp(m_Model.CurrentVeruMenuItem().value_or(0), 0, m_Row.Count() - 1);
}

// Call this before DrawMachines: it stores both detector angles in ShaftAngles, and DrawCoupling
// turns the hubs by them. The mounts take the poses as they are at this moment, so a later change
// of Motions moves the machine but not its detector.
void HorizontalSceneFSM::MountDetectors(RowPicture& picture, int coupling) const {
  auto const mount = [&](PsdDetectorModel const* detector, ShaftDetectorRotator const& rotator, int slot) {
    picture.ShaftAngles[slot] = rotator.CurrentAngle();
    return DetectorMount{detector ? detector->UnitName() : QString(), rotator.CurrentAngle(), picture.Motions[slot]};
  };
  DrawDetectors(picture.Content, m_Row, coupling, mount(m_MeasurementModel.S(), m_S, 2 * coupling),
                mount(m_MeasurementModel.M(), m_M, 2 * coupling + 2));
}

bool HorizontalSceneFSM::FollowMeasurement() {
  auto const& measurement = m_Model.CurrentMeasurement();
  // Another measurement must not continue the disc of the last one. The weak pointer keeps no
  // closed measurement alive; once expired it locks to null and so differs from a new one.
  if (m_Measurement.lock() != measurement) m_Disc = {};
  m_Measurement = measurement;
  if (!measurement) return m_Disc.Follow({});

  MeasuringProgress progress{measurement->Method(), measurement->ValuesCollection().Values(),
                             m_Model.ZeroInclinometer(), unsigned(m_MeasurementModel.InstanceHandler.BlockingState())};
  if (progress.Method == MeasurementMethod::Sweep) {
    auto const direction = measurement->Quality().SweepQualityProvider().RotationDirection();
    progress.IsReversed = direction == SweepFigureOfMerit::Direction::PosWithError ||
                          direction == SweepFigureOfMerit::Direction::NegWithError;
  }
  return m_Disc.Follow(progress);
}

SceneContent HorizontalSceneFSM::Measure() const {
  int const coupling = std::min(m_Model.CurrentCouplingIndex(), m_Row.Count() / 2 - 1);
  RowPicture picture(m_Row, ShaftVisualState::InActive);
  picture.States[2 * coupling + 2] = ShaftVisualState::Measure;
  picture.Stationary = 2 * coupling;
  MountDetectors(picture, coupling);
  DrawBeams(picture.Content, m_Row);
  int const movable = 2 * coupling + 2;
  // Shifted only after the detectors were mounted, so detector M stays at the coupling while its
  // machine and all slots after it step back by 0.5. DrawLongerShaft then needs the hub that
  // DrawMachines adds, to pull it back to the detector and close the gap.
  for (int i = movable; i < m_Row.Count(); ++i) picture.Motions[i].Position.setX(MeasuredMMoveRight);
  picture.DrawMachines();
  picture.DrawLongerShaft(movable);

  ShaftMachineSlot const& slot = m_Row[2 * coupling + 1];
  float const s = slot.Points.value("S").x(), m = slot.Points.value("M").x();
  // Where a cardan shaft is taken out, the middle is empty.
  float const discX = m_Model.IsDetachedCardan() ? m_Row[2].Box.Min.x() : (s + m) / 2;
  m_Disc.Draw(picture.Content, discX, MathA::Average(m_S.CurrentAngle(), m_M.CurrentAngle()));

  // From behind M the disc reads like a clock, and the detectors stay in sight all the way round.
  QList<QVector3D> subject{{m + MeasuredMMoveRight + 1, 0, 0}};
  for (float const x : {s - 0.3f, m + 0.3f})
    for (float const reach : {-DetectorReach, DetectorReach})
      subject << QVector3D(x, reach, 0) << QVector3D(x, 0, reach);
  // Far from M, the detector S would be behind the angle in the corner of the page.
  if (m_Model.IsDetachedCardan()) subject << QVector3D(s, DetectorReach + 0.7f, 0);
  picture.LookAt(subject, 30, 14);
  return picture.Content;
}

SceneContent HorizontalSceneFSM::ResultOrAdjust(Direction plane) {
  bool const isAdjust = IsIn(ShaftFSMState::Adjust);
  int const coupling =
      std::min(isAdjust ? m_Model.ActiveCouplingIndex() : m_Model.CurrentCouplingIndex(), m_Row.Count() / 2 - 1);
  // Adjusting shows one coupling, a result two.
  int const firstCoupling = isAdjust ? coupling : std::max(coupling - 1, 0);
  // The range runs from machine to machine. A result for coupling 2 starts at coupling 1 and
  // covers slots 2 to 6; for coupling 0 it covers 0 to 4, and Box ignores slots past the end of a
  // short row.
  int const first = 2 * firstCoupling, last = first + (isAdjust ? 2 : 4);

  RowPicture picture(m_Row, ShaftVisualState::Result);
  picture.FadeTime = 0;
  for (int i = 0; isAdjust && i < m_Row.Count(); ++i) {
    if (i < first || i > last) picture.States[i] = ShaftVisualState::Hidden;
  }
  float const closer = m_Model.IsDetachedCardan() ? CardanMMoveLeft : 0;
  // Needed here only for the box at rest. The list from Rotate replaces it, hence the same shift
  // again further down.
  picture.Motions[2].Position.setX(-closer);
  Bounds atRest = picture.Box(first, last);
  atRest = {{atRest.Min.x() - 0.35f, Models::Floor - ShimRoom, atRest.Min.z()}, atRest.Max + QVector3D(0.35f, 0, 0)};

  auto const& result = m_MeasurementModel.GlobalResult();
  picture.Motions =
      m_Rotator.Rotate(m_Row, plane, result ? TrainMachineValues(*result, plane) : std::vector<MachineValues>());
  picture.Motions[2].Position -= QVector3D(closer, 0, 0);
  Bounds box = picture.Box(first, last);
  if (isAdjust || m_Model.IsDetachedCardan()) {
    MountDetectors(picture, coupling);
    // So far Objects holds nothing but the detectors, which is why this loop has to come before
    // DrawMachines.
    for (SceneObject const& detector : picture.Content.Objects) {
      Bounds reach = detector.Box();
      reach.Min.setY(0);  // the base plate stays where it is for a detector at 6 o'clock
      box = box.United(reach);
    }
  }
  picture.DrawMachines();
  picture.DrawGuideLines(m_Model, false);
  if (!isAdjust && m_Model.IsTrain()) {
    picture.DrawTextPlates(m_Model, firstCoupling, 2,
                           plane == Direction::V ? QVector3D(0, 1.1f, 0) : QVector3D(0, 0, -1.1f * m_Row.Front()));
    ScenePlate& current = picture.Content.Plates[coupling - firstCoupling];
    current.Background = ColorConstants::ActiveBright;
    current.TextColor = ColorConstants::ActiveBrightAccent;
  }

  Framing& framing = m_Framing[plane];
  // Another setup or coupling that changes the box at rest starts the view afresh; live values
  // alone do not.
  if (framing.AtRest != atRest) framing = {atRest, atRest};
  // The spare keeps small movements from growing the view each time: a box that reaches x 3.00
  // widens it to 3.06, and a later 3.05 still fits.
  if (framing.Subject.United(box) != framing.Subject) {
    QVector3D const spare(0.06f, 0.06f, 0.06f);
    framing.Subject = framing.Subject.United({box.Min - spare, box.Max + spare});
  }
  // A copy, because the plate's depth is added for this picture only. Stored, it would lower the
  // shims and grow the view with every frame.
  Bounds subject = framing.Subject;
  if (plane == Direction::V) {
    picture.DrawShims(subject.Min.y(), closer);
    subject.Min.setY(picture.Content.Objects.last().Box().Min.y());
  }
  picture.LookAt(subject, plane);
  return picture.Content;
}

}  // namespace Kavrel::Orvo::Shaft
