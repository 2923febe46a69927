/*
 * Builds a train of machines and couplings and lists the values of its feet for the straightness
 * calculations. The vectors own the machines and couplings, while Join links them by plain
 * pointers in both directions. All value lists follow the order of Feet, so one index means the
 * same foot in each list and in PointWithValues.
 */
#include "calculations/train/TrainCalc.h"

#include <algorithm>

namespace Kavrel::Orvo {

namespace {

template <class Value>
std::vector<double> ValuesOf(std::vector<TrainFoot*> const& feet, Value value) {
  std::vector<double> values(feet.size());
  // The output must have its full size beforehand, as transform only overwrites. It also accepts
  // the pointers to members that the callers pass.
  std::ranges::transform(feet, values.begin(), value);
  return values;
}

}  // namespace

void TrainCalc::AddDummyFirstCoupling() {
  m_DummyFirstCoupling = std::make_unique<TrainCoupling>(ReferenceHandler);
  m_DummyFirstCoupling->SetGlobalDistances(-30, -20, -10);
  m_DummyFirstCoupling->MeasuredOffsetAngle.PsdFixtureOffset = 0;
  m_DummyFirstCoupling->MeasuredOffsetAngle.SetPosition_Ychannel({{0, 0, 0}, {0, 0, 0}});
}

TrainMachine& TrainCalc::AddMachineLast() {
  // The first machine goes through AddMachineFirst because only that links it to the dummy
  // coupling.
  if (m_Machines.empty()) return AddMachineFirst();
  // This refers to the machine itself, not to its place in the vector, so it stays valid when the
  // vector grows.
  TrainMachine& previous = *m_Machines.back();
  TrainMachine& machine = *m_Machines.emplace_back(std::make_unique<TrainMachine>(ReferenceHandler));
  Join(previous, *m_Couplings.emplace_back(std::make_unique<TrainCoupling>(ReferenceHandler)), machine);
  return machine;
}

TrainMachine& TrainCalc::AddMachineFirst() {
  TrainMachine& machine = **m_Machines.insert(m_Machines.begin(), std::make_unique<TrainMachine>(ReferenceHandler));
  // The dummy coupling moves on to the new leftmost machine. Join below then overwrites the
  // LeftCoupling of the former one, which would otherwise still point to the dummy.
  machine.LeftCoupling = m_DummyFirstCoupling.get();
  if (m_DummyFirstCoupling) m_DummyFirstCoupling->RightMachine = &machine;
  if (m_Machines.size() > 1) {
    // Inserting at the front on both sides keeps coupling i between machines i and i + 1. The
    // former first machine is now at index 1.
    Join(machine, **m_Couplings.insert(m_Couplings.begin(), std::make_unique<TrainCoupling>(ReferenceHandler)),
         *m_Machines[1]);
  }
  return machine;
}

void TrainCalc::Join(TrainMachine& left, TrainCoupling& coupling, TrainMachine& right) {
  coupling.LeftMachine = &left;
  coupling.RightMachine = &right;
  left.RightCoupling = right.LeftCoupling = &coupling;
}

std::vector<TrainFoot*> TrainCalc::Feet() const {
  // The pointers do not own the feet and must not be used after Clear.
  std::vector<TrainFoot*> feet;
  for (auto const& machine : m_Machines) {
    for (auto const& foot : machine->Feet()) feet.push_back(foot.get());
  }
  return feet;
}

std::vector<TrainFoot*> TrainCalc::FeetWhere(bool isReferencePoint, TrainMachine const* machine) const {
  auto feet = Feet();
  // A null machine switches off the second test, so the feet of all machines remain candidates.
  std::erase_if(feet, [=](TrainFoot const* foot) {
    return foot->IsReferencePoint() != isReferencePoint || (machine && &foot->Machine() != machine);
  });
  return feet;
}

void TrainCalc::Clear() {
  // The references are given up while the feet still exist. The dummy coupling goes too, so a new
  // train that needs one must call AddDummyFirstCoupling again before adding machines.
  ReferenceHandler.ForgetReferences();
  m_DummyFirstCoupling.reset();
  m_Couplings.clear();
  m_Machines.clear();
}

std::vector<double> TrainCalc::DistancesWithValues() const { return ValuesOf(Feet(), &TrainFoot::Distance); }
std::vector<double> TrainCalc::HorizontalValues() const {
  return ValuesOf(Feet(), &TrainFoot::HorizontalValueReferenced);
}
std::vector<double> TrainCalc::VerticalValues() const { return ValuesOf(Feet(), &TrainFoot::VerticalValueReferenced); }
std::vector<double> TrainCalc::HorizontalRawValues() const { return ValuesOf(Feet(), &TrainFoot::HorizontalRawValue); }
std::vector<double> TrainCalc::VerticalRawValues() const { return ValuesOf(Feet(), &TrainFoot::VerticalRawValue); }

}  // namespace Kavrel::Orvo
