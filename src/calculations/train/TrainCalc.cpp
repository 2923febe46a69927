#include "calculations/train/TrainCalc.h"

#include <algorithm>

namespace Kavrel::Orvo {

namespace {

template <class Value>
std::vector<double> ValuesOf(std::vector<TrainFoot*> const& feet, Value value) {
  std::vector<double> values(feet.size());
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
  TrainCoupling* coupling = m_DummyFirstCoupling.get();
  if (!m_Machines.empty()) {
    coupling = m_Couplings.emplace_back(std::make_unique<TrainCoupling>(ReferenceHandler)).get();
    coupling->LeftMachine = m_Machines.back().get();
    coupling->LeftMachine->RightCoupling = coupling;
  }
  TrainMachine& machine = *m_Machines.emplace_back(std::make_unique<TrainMachine>(ReferenceHandler));
  machine.LeftCoupling = coupling;
  if (coupling) coupling->RightMachine = &machine;
  return machine;
}

std::vector<TrainFoot*> TrainCalc::Feet() const {
  std::vector<TrainFoot*> feet;
  for (auto const& machine : m_Machines) {
    for (auto const& foot : machine->Feet()) feet.push_back(foot.get());
  }
  return feet;
}

std::vector<double> TrainCalc::DistancesWithValues() const { return ValuesOf(Feet(), &TrainFoot::Distance); }
std::vector<double> TrainCalc::HorizontalValues() const {
  return ValuesOf(Feet(), &TrainFoot::HorizontalValueReferenced);
}
std::vector<double> TrainCalc::VerticalValues() const { return ValuesOf(Feet(), &TrainFoot::VerticalValueReferenced); }
std::vector<double> TrainCalc::HorizontalRawValues() const { return ValuesOf(Feet(), &TrainFoot::HorizontalRawValue); }
std::vector<double> TrainCalc::VerticalRawValues() const { return ValuesOf(Feet(), &TrainFoot::VerticalRawValue); }

}  // namespace Kavrel::Orvo
