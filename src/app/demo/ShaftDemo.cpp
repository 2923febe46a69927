#include "app/demo/ShaftDemo.h"

#include "programs/shaft/ShaftProgram.h"
#include "programs/shaft/model/ShaftCalcContext.h"
#include "programs/shaft/softfoot/SoftfootProgram.h"

namespace Kavrel::Orvo {
namespace {

constexpr double Nine = 90, Twelve = 0, Three = -90;  // o'clock
// Seconds: the user first sees how the machine stands, and then it moves.
constexpr double CorrectionDelay = 1.5, CorrectionTime = 6, RestingTime = 5;

}  // namespace

void ShaftDemo::OnFrame(double elapsed) {
  double const seconds = m_Settings.Hold ? 0 : elapsed;
  if (auto const* const softfoot = qobject_cast<Shaft::SoftfootProgram*>(m_Programs.Running())) {
    if (!m_Softfoot) m_Softfoot.emplace();
    if (!m_Machine) m_Machine.emplace(m_Settings, Twelve);
    m_Machine->GlideTo(Twelve, seconds);
    return m_Machine->Show(m_Softfoot->Step(*softfoot, m_Train.At(softfoot->DataModel.LeftMachineIndex()), seconds));
  }
  if (!m_Program) {
    m_Machine.reset();
    m_Softfoot.reset();
    m_Program = qobject_cast<Shaft::ShaftProgram*>(m_Programs.Running());
    if (!m_Program) return;
    // After a visit to the main menu or the soft foot check, the machines stand as they were left.
    QString const measurement = m_Program->DataModel.Session().MeasurementId();
    if (std::exchange(m_Measurement, measurement) != measurement) {
      m_Train = DemoTrain(m_Program->DataModel);
      m_IsShimmed = false;
    }
    m_Machine.emplace(m_Settings, Nine);
  }

  auto const& model = m_Program->DataModel;
  if (!std::exchange(m_IsShimmed, model.IsShimmed()) && m_IsShimmed) LevelFlange();
  bool const isAdjusting = m_Program->MeasurementModel.LiveHandler.IsActive();
  int const index = isAdjusting ? model.ActiveCouplingIndex() : model.CurrentCouplingIndex();
  if (index >= model.CouplingCount()) return;
  auto const moved = std::pair(index, isAdjusting && m_Program->MeasurementModel.LiveHandler.AdjustToTheLeft());
  if (!isAdjusting || std::exchange(m_Moved, moved) != moved) m_Corrections = {};
  if (isAdjusting) Adjust(index, seconds);
  if (m_Program->MeasurementModel.InstanceHandler.Active()) Measure(seconds);

  // Of all couplings: a move at one also changes the shafts at the next.
  m_Train.FollowDistances(model);
  m_Machine->Show(m_Train.At(index));
}

void ShaftDemo::Measure(double seconds) {
  auto const& handler = m_Program->MeasurementModel.InstanceHandler;
  using States = Shaft::ShaftMeasurementInstanceHandler::States;
  if (handler.State() == States::Active_ZeroInclinometer) return m_Machine->SetAngle(Twelve);
  int const count = handler.ValuesCount();
  if (handler.Method() == MeasurementMethod::Sweep) {
    if (handler.MeasurementStatus() == MeasurementState::Registering) return m_Machine->Sweep(seconds);
    if (count == 0) m_Machine->GlideTo(Nine, seconds);
    return;
  }
  bool const isMultiPoint = handler.Method() == MeasurementMethod::MultiPoint;
  double const next = isMultiPoint ? Nine - 65 * count : Nine - 90 * std::min(count, 2);
  if (!handler.Acquiring()) return m_Machine->GlideTo(next, seconds);
  // The program cannot feel the angle of a vertical machine, so a user who taps early must find the shafts in place.
  if (!m_Program->DataModel.IsHorizontal()) m_Machine->SetAngle(next);
}

// The shims take out the tilt. The shaft stays where it is at the flange, so its offset at the coupling changes.
void ShaftDemo::LevelFlange() {
  auto& shafts = m_Train.At(0);
  for (auto* const plane : {&shafts.V, &shafts.H}) *plane = {shafts.F1(*plane), 0};
}

void ShaftDemo::Adjust(int coupling, double seconds) {
  auto const& live = m_Program->MeasurementModel.LiveHandler;
  auto direction = IsCorrected(Direction::V) ? Direction::H : Direction::V;
  if (live.WasMeasuredWithNineTwelveThreeMethod()) {
    using enum Shaft::AdjustmentMode;
    auto const mode = live.AdjustmentMode();
    if (mode == None) return;
    // At once: on their way there, the units would show wrong values.
    m_Machine->SetAngle(Shaft::FixedAngle(mode));
    direction = mode == TwelveOClock || mode == SixOClock ? Direction::V : Direction::H;
  } else if (live.LiveMethod != Shaft::InclinometerLiveMethods::Live360) {
    m_Machine->GlideTo(direction == Direction::V ? Twelve : Three, seconds);
  }
  if (direction == Direction::V ? live.VLive() : live.HLive()) Correct(coupling, direction, seconds);
}

// The user also sees that the machine stays there.
bool ShaftDemo::IsCorrected(Direction direction) const {
  auto const& correction = m_Corrections[direction];
  return correction && correction->Seconds > CorrectionDelay + CorrectionTime + RestingTime;
}

void ShaftDemo::Correct(int coupling, Direction direction, double seconds) {
  auto const& plane = m_Train.Plane(coupling, direction);
  auto& correction = m_Corrections[direction];
  if (!correction) correction = {plane};
  correction->Seconds += seconds;

  auto const& live = m_Program->MeasurementModel.LiveHandler;
  bool const isLeft = live.AdjustToTheLeft();
  auto goal = DemoTrain::Goal(*live.Context(), coupling, isLeft, direction);
  auto const measured = live.Context()->Couplings()[coupling].Result->WithoutPlans();
  double const offset = measured.Offset(direction), angle = measured.Angle(direction);
  if (correction->Seconds < CorrectionDelay && !std::isnan(offset + angle))
    correction->Error = {offset - plane.Offset, angle - plane.Angle};
  goal.Offset -= correction->Error.Offset;
  goal.Angle -= correction->Error.Angle;
  double const time = std::clamp((correction->Seconds - CorrectionDelay) / CorrectionTime, 0.0, 1.0);
  double const share = 1 - std::pow(1 - time, 2) * (1 + 2 * time);
  ModelMachine::Plane to{std::lerp(correction->From.Offset, goal.Offset, share),
                         std::lerp(correction->From.Angle, goal.Angle, share)};
  auto const& model = m_Program->DataModel;
  if (!model.IsHorizontal()) to.Angle = plane.Angle;  // a flange can only slide
  if (model.IsDetachedCardan()) {
    // The machine turns about its locked foot.
    auto const& feet = live.Context()->Machines().at(1).Result->Feet();
    for (int const foot : model.LockedFeet().LockedFeetOnMachine(1)) {
      double const distance = feet.at(foot)->Distance() - live.Context()->Couplings().at(0).Result->GlobalDistanceS();
      to.Offset = plane.Offset + (plane.Angle - to.Angle) * distance;
    }
  }
  m_Train.Move(*live.Context(), coupling, isLeft, direction, to);
}

}  // namespace Kavrel::Orvo
