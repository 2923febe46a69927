/*
 * Carries the planned moves of machine feet from the data model into the simulation values of a
 * calculation context. The state decides what is written: in Input both couplings and feet follow
 * every pure SimulationValue update, in Active only the feet are filled, and Inactive merely
 * stores a context. SetCalcContext reads the state, so StartInput and Activate set it before they
 * hand over a context. When a live method ends, data flows the other way and the remaining
 * adjustment becomes the new plan.
 */
#include "programs/shaft/model/ShaftSimulationModel.h"

#include "programs/shaft/model/ShaftCalcContext.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/measuring/ShaftLiveHandler.h"

namespace Kavrel::Orvo::Shaft {
namespace {

// The default, zero offset and zero angle, stands for a coupling that the plan does not change.
struct SimulatedLine {
  double Offset = 0;
  double Angle = 0;
};

// NaN means that there is nothing to read for this foot, which callers keep apart from a planned
// move of 0.
double PlannedMove(ShaftDataModel const& model, int machine, int foot, Direction direction) {
  return model.HasFoot(machine, foot) ? model.GetSimulationValue(machine, foot, direction) : NAN;
}

double ZeroForNaN(double value) { return std::isnan(value) ? 0 : value; }

// How the values of a coupling change when the machine on one side makes its planned move.
SimulatedLine SimulatedChange(ShaftDataModel const& model, int index, ShaftDataModel::Side side, Direction direction) {
  // Coupling `index` sits between machine `index` on its S side and machine `index + 1` on its M
  // side.
  int const machine = side == ShaftDataModel::Side::S ? index : index + 1;
  int const count = model.CurrentFootCount(machine);
  // On one foot pair a machine moves without a tilt.
  if (count == 1)
    return {(side == ShaftDataModel::Side::S ? -1 : 1) * ZeroForNaN(PlannedMove(model, machine, 0, direction)), 0};
  // The distance from the first foot to the last; the entries before the first foot and after the
  // last one are left out.
  double const span = model.SumOfDistances(machine, 1, count - 1);
  double first = PlannedMove(model, machine, 0, direction);
  double last = PlannedMove(model, machine, count - 1, direction);
  // Written as a negated comparison so that a NaN span is caught as well as a zero one, before the
  // division below.
  if (!(std::abs(span) > 0) || (std::isnan(first) && std::isnan(last))) return {};
  first = ZeroForNaN(first);
  last = ZeroForNaN(last);
  ShaftCoupling const& coupling = model.Coupling(index);
  double const slope = (last - first) / span;
  if (side == ShaftDataModel::Side::S) {
    // The line through the feet is extended past the last foot to the coupling centre, and its
    // sign is turned for the S side. With moves 0 and 1, a span of 1000, 200 from the last foot to
    // the coupling and SC 50, the slope is 0.001 and the offset -0.001 * 250 - 1 = -1.25.
    return {-slope * (model.GetDistanceValue(machine, count) + coupling.SC()) - last, -slope};
  }
  // Here the line is extended backwards from the first foot to the centre, without a change of
  // sign. With moves 1 and 0, a span of 1000, SM 100, SC 50 and 150 to the first foot, the slope
  // is -0.001 and the offset 1 + 0.001 * 200 = 1.2.
  return {first - slope * (coupling.SM() - coupling.SC() + model.GetDistanceValue(machine, 0)), slope};
}

// A middle foot follows the line through the outer ones. NaN when the planned moves define no such line.
double MiddleFootMove(ShaftDataModel const& model, int machine, int foot, Direction direction) {
  int const count = model.CurrentFootCount(machine);
  double const first = PlannedMove(model, machine, 0, direction);
  double const last = PlannedMove(model, machine, count - 1, direction);
  // The sum is NaN as soon as one outer move is, so the middle feet are only examined then. If one
  // of them has a move, the line is undefined; otherwise the absent outer move counts as 0 below.
  for (int middle = 1; middle < count - 1 && std::isnan(first + last); ++middle) {
    if (!std::isnan(PlannedMove(model, machine, middle, direction))) return NAN;
  }
  // The part of the span that lies before this foot. At 300 of 1000, outer moves of 1 and 2 give 1
  // + 0.3 * 1 = 1.3.
  double const share =
      NumberOrNone(model.SumOfDistances(machine, 1, foot) / model.SumOfDistances(machine, 1, count - 1));
  return ZeroForNaN(first) + share * (ZeroForNaN(last) - ZeroForNaN(first));
}

// The indices come from the train of the context but are also used for the data model, so both
// must number machines and feet alike.
template <class Visit>
void ForEachCalculatedFoot(ShaftCalcContext const& context, Visit const& visit) {
  auto const& machines = context.Train().Machines();
  for (int m = 0; m < std::ssize(machines); ++m) {
    for (int f = 0; f < std::ssize(machines[m]->Feet()); ++f) {
      for (Direction const direction : Directions) visit(m, f, direction, *machines[m]->Feet()[f]);
    }
  }
}

std::shared_ptr<ShaftCalcContext> NewAsLeftContext(ShaftDataModel const& model) {
  return std::make_shared<ShaftCalcContext>(model, CalculationObjectType::AsLeft, false);
}

}  // namespace

std::shared_ptr<ShaftCalcContext> const& ShaftSimulationModel::CalcContext() {
  if (!m_Context) m_Context = NewAsLeftContext(m_DataModel);
  return m_Context;
}

void ShaftSimulationModel::SetCalcContext(std::shared_ptr<ShaftCalcContext> value) {
  // Passing the current context again neither syncs nor raises the event.
  if (value == m_Context) return;
  m_Context = std::move(value);
  if (m_State == CurrentSimulationState::Inactive) return;
  m_State == CurrentSimulationState::Active ? SyncFeet() : SyncCouplings();
  SimulationChanged();
}

void ShaftSimulationModel::StartInput() {
  m_State = CurrentSimulationState::Input;
  m_UpdateNeeded = m_DataModel.UpdateNeeded.Subscribe([this](UpdateFlags flags) {
    // The comparison is exact, so an update that combines this flag with others, such as
    // Everything, is ignored here.
    if (flags != UpdateFlags::SimulationValue || m_State != CurrentSimulationState::Input) return;
    SyncCouplings();
    SyncFeet();
    SimulationChanged();
  });
  SetCalcContext(NewAsLeftContext(m_DataModel));
  SyncCouplings();
  // In the Input state SetCalcContext fills only the couplings, so the feet need this pass of
  // their own.
  SyncFeet();
}

void ShaftSimulationModel::Activate() {
  m_State = CurrentSimulationState::Active;
  if (m_LiveHandler)
    m_LiveMethodChanged = m_LiveHandler->CurrentLiveMethodChanged.Subscribe([this] { OnLiveMethodChanged(); });
  SetCalcContext(m_LiveHandler && m_LiveHandler->Context() ? m_LiveHandler->Context() : NewAsLeftContext(m_DataModel));
  // Needed when the context was already the current one, because SetCalcContext then returns
  // before it syncs the feet.
  SyncFeet();
}

void ShaftSimulationModel::Deactivate() {
  m_State = CurrentSimulationState::Inactive;
  m_UpdateNeeded.Reset();
  m_LiveMethodChanged.Reset();
  // Without a context this creates one, so the clearing below has a train to work on.
  TrainCalc& train = CalcContext()->Train();
  for (auto const& coupling : train.Couplings()) {
    coupling->SSimulationOffsetAngle.Clear();
    coupling->MSimulationOffsetAngle.Clear();
  }
  if (train.DummyFirstCoupling()) train.DummyFirstCoupling()->MSimulationOffsetAngle.Clear();
  SimulationChanged();
}

void ShaftSimulationModel::SyncFootBeforeAdjustValues() {
  ForEachCalculatedFoot(*CalcContext(), [](int, int, Direction direction, TrainFoot& foot) {
    // Freezes the present value as the reference from before the adjustment; another call
    // overwrites it.
    foot.ValueReferencedBeforeAdjust[direction] = foot.ValueReferenced(direction);
  });
}

bool ShaftSimulationModel::FootHasSimValue(int machine, int foot, Direction direction) const {
  return m_DataModel.HasSimulationValue(machine, foot, direction);
}

bool ShaftSimulationModel::MachineHasSimValue(int machine, Direction direction) const {
  for (int foot = 0; m_DataModel.HasFoot(machine, foot); ++foot) {
    if (FootHasSimValue(machine, foot, direction)) return true;
  }
  return false;
}

bool ShaftSimulationModel::AnySimulationValue(Direction direction) const {
  for (int machine = 0; machine < m_DataModel.MachineCount(); ++machine) {
    if (MachineHasSimValue(machine, direction)) return true;
  }
  return false;
}

void ShaftSimulationModel::SyncCouplings() {
  using Side = ShaftDataModel::Side;
  TrainCalc& train = CalcContext()->Train();
  // The train can be shorter than the setup, since it ends where distances are missing.
  int const count = std::min(m_DataModel.CouplingCount(), static_cast<int>(train.Couplings().size()));
  if (count == 0) return;
  // All values are relative to machine 0, so its own move goes into the dummy coupling in front of it.
  TrainCoupling& front = *train.DummyFirstCoupling();
  // From the centre of coupling 0 back over machine 0 to the far side of the dummy coupling.
  double const length = m_DataModel.SumOfDistances(0, 1, m_DataModel.CurrentFootCount(0)) +
                        m_DataModel.Coupling(0).SC() + front.MeasuredOffsetAngle.Distances.DistanceSM;
  for (Direction const direction : Directions) {
    if (m_DataModel.CurrentFootCount(0) > 0 && !std::isnan(length)) {
      auto const [offset, angle] = SimulatedChange(m_DataModel, 0, Side::S, direction);
      // Turns the S-side sign back and follows the line of machine 0 to the front. With offset
      // -1.25, angle -0.001 and length 1350 the result is -1.35 + 1.25 = -0.1, with angle 0.001.
      front.MSimulationOffsetAngle.Set(direction, length * angle - offset, -angle);
    }
    for (int c = 0; c < count; ++c) {
      SimulatedLine const left = SimulatedChange(m_DataModel, c, Side::S, direction);
      SimulatedLine const right = SimulatedChange(m_DataModel, c, Side::M, direction);
      train.Couplings()[c]->SSimulationOffsetAngle.Set(direction, left.Offset, left.Angle);
      train.Couplings()[c]->MSimulationOffsetAngle.Set(direction, right.Offset, right.Angle);
    }
  }
}

void ShaftSimulationModel::SyncFeet() {
  ForEachCalculatedFoot(*CalcContext(), [this](int m, int f, Direction direction, TrainFoot& foot) {
    // A foot is in the middle when it has neighbours on both sides. Its own planned move then
    // gives way to the line through the outer feet.
    bool const isMiddle = f > 0 && m_DataModel.HasFoot(m, f + 1);
    foot.SimulationOffset[direction] = isMiddle && MachineHasSimValue(m, direction)
                                           ? MiddleFootMove(m_DataModel, m, f, direction)
                                           : ZeroForNaN(PlannedMove(m_DataModel, m, f, direction));
  });
}

void ShaftSimulationModel::OnLiveMethodChanged() {
  if (m_State != CurrentSimulationState::Active) return;
  if (m_LiveHandler->CurrentLiveMethod() != OffsetAngleLiveMethod::None) return;
  // Determined before the loop, because the loop itself writes simulation values and would change
  // the answer. A direction without a plan gets none here.
  ByDirection<bool> const isPlanned{AnySimulationValueHorizontal(), AnySimulationValueVertical()};
  // The copied pointer keeps this context alive through the loop, even if setting a value were to
  // replace the current one.
  auto const context = CalcContext();
  ForEachCalculatedFoot(*context, [&](int m, int f, Direction direction, TrainFoot& foot) {
    // The plan has the opposite sign of the remaining value: 0.2 remaining becomes a planned move
    // of -0.2.
    if (isPlanned[direction])
      m_DataModel.SetSimulationValue(m, f, direction, -foot.RemainingAdjustmentValue(direction));
  });
}

}  // namespace Kavrel::Orvo::Shaft
