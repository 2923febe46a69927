#include "app/demo/DemoTrain.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "programs/shaft/model/ShaftCalcContext.h"
#include "programs/shaft/model/ShaftDataModel.h"

namespace Kavrel::Orvo {

static double OrZero(double value) { return std::isnan(value) ? 0 : value; }

ModelMachine DemoTrain::Found(ShaftAppMode mode, int coupling) {
  using enum ShaftAppMode;
  // No value is within the noise of a limit of a tolerance table: its grade would change from page to page.
  if (mode == Vertical) return {.V = {-0.14, 0.00094}, .H = {0.24, -0.00054}};
  if (mode == DetachedCardan) return {.V = {1.20, 0.0031}, .H = {-0.80, -0.0019}};
  static std::array<ModelMachine, 5> const couplings{
      ModelMachine{.V = {0.40, -0.00104}, .H = {-0.25, 0.00064}},
      {.V = {-0.28, 0.00074}, .H = {0.17, -0.00044}},
      {.V = {0.154, 0.00044}, .H = {0.33, 0.00094}},
      {.V = {-0.094, -0.0012}, .H = {-0.14, 0.00034}},
      {.V = {0.22, 0.00054}, .H = {0.084, -0.00084}},
  };
  return couplings.at(coupling % couplings.size());
}

DemoTrain::DemoTrain(Shaft::ShaftDataModel const& measurement) : m_Mode(measurement.Mode()) {
  Shaft::ShaftCalcContext const context(measurement, Shaft::CalculationObjectType::AsLeft, false);
  for (int i = 0; i < std::ssize(context.Couplings()); ++i) {
    if (!context.Couplings()[i].Result) continue;
    TrainCoupling const& calculated = *context.Couplings()[i].Result;
    IOffsetAngle const& left = calculated.CouplingOffsetAngle();
    if (std::isnan(left.Angle(Direction::V)) || std::isnan(left.Angle(Direction::H))) continue;
    At(i).SetDistances(measurement.Coupling(i).SM(), measurement.IsDetachedCardan() ? 0 : measurement.Coupling(i).SC(),
                       false);
    for (Direction const d : Directions) {
      Plane(i, d) = {left.Offset(d) - OrZero(calculated.ThermalCompensation.Offset(d)),
                     left.Angle(d) - OrZero(calculated.ThermalCompensation.Angle(d))};
    }
  }
}

void DemoTrain::FollowDistances(Shaft::ShaftDataModel const& measurement) {
  for (int i = 0; i < measurement.CouplingCount(); ++i) {
    At(i).SetDistances(measurement.Coupling(i).SM(), measurement.IsDetachedCardan() ? 0 : measurement.Coupling(i).SC(),
                       measurement.HasReadingsWithoutDistances(i));
  }
}

ModelMachine::Plane& DemoTrain::Plane(int coupling, Direction direction) {
  return direction == Direction::V ? At(coupling).V : At(coupling).H;
}

ModelMachine::Plane DemoTrain::Goal(Shaft::ShaftCalcContext const& context, int coupling, bool isLeft,
                                    Direction direction) {
  TrainCoupling const& calculated = *context.Couplings()[coupling].Result;
  ModelMachine::Plane goal{-OrZero(calculated.ThermalCompensation.Offset(direction)),
                           -OrZero(calculated.ThermalCompensation.Angle(direction))};
  // With two machines, the boxes of both read 0.00 when the coupling does.
  if (!context.Model().IsTrain()) return goal;

  TrainMachine const& moved = isLeft ? *calculated.LeftMachine : *calculated.RightMachine;
  bool const hasValues = !moved.Feet().empty() && std::ranges::none_of(moved.Feet(), [=](auto const& foot) {
    return std::isnan(foot->ValueReferenced(direction));
  });
  if (!hasValues) return goal;

  // The machine that stays, against the line to which the boxes refer.
  TrainCoupling const* const staying = isLeft ? &calculated : calculated.LeftCoupling();
  auto const stands = [&](double z) {
    double const raw =
        staying ? staying->Offset(direction) + (z - staying->GlobalDistanceC()) * staying->Angle(direction) : 0;
    return context.Train().ReferenceHandler.Referenced(direction, z, raw) * (isLeft ? 1 : -1);
  };
  double const centre = calculated.GlobalDistanceC();
  goal.Offset += stands(centre);
  goal.Angle += (stands(centre + 1000) - stands(centre)) / 1000;
  return goal;
}

void DemoTrain::Move(Shaft::ShaftCalcContext const& context, int coupling, bool isLeft, Direction direction,
                     ModelMachine::Plane const& to) {
  auto& plane = Plane(coupling, direction);
  auto const before = std::exchange(plane, to);
  TrainCoupling const& calculated = *context.Couplings()[coupling].Result;
  TrainCoupling const* const beyond = isLeft ? calculated.LeftCoupling() : calculated.RightCoupling();
  int const index = coupling + (isLeft ? -1 : 1);
  if (!beyond || index < 0 || std::isnan(beyond->GlobalDistanceC())) return;
  auto& other = Plane(index, direction);
  double const turn = before.Angle - to.Angle;
  other.Offset += before.Offset - to.Offset + turn * (beyond->GlobalDistanceC() - calculated.GlobalDistanceC());
  other.Angle += turn;
}

}  // namespace Kavrel::Orvo
