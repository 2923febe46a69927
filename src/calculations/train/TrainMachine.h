#pragma once

#include "calculations/train/TrainReferenceHandler.h"

namespace Kavrel::Orvo {

class TrainCoupling;
class TrainMachine;

// One foot pair of a machine in a train. Distances count along the train.
class TrainFoot : public IStraightnessPoint {
 public:
  TrainFoot(TrainMachine const& machine, TrainReferenceHandler& references)
      : m_Machine(machine), m_References(references) {}

  // Set by the caller. Only ValueSimulated and RemainingAdjustmentValue use them.
  ByDirection<double> SimulationOffset;
  ByDirection<double> ValueReferencedBeforeAdjust;

  TrainMachine const& Machine() const { return m_Machine; }
  double Distance() const override { return m_Distance; }
  void SetDistance(double value);

  // Relative to the leftmost machine.
  double RawValue(Direction direction) const;
  // Relative to the reference line.
  double ValueReferenced(Direction direction) const;
  double ValueSimulated(Direction direction) const { return ValueReferenced(direction) + SimulationOffset[direction]; }
  double RemainingAdjustmentValue(Direction direction) const {
    return ValueReferenced(direction) - SimulationOffset[direction] - ValueReferencedBeforeAdjust[direction];
  }

  double VerticalRawValue() const override { return RawValue(Direction::V); }
  double HorizontalRawValue() const override { return RawValue(Direction::H); }
  double VerticalValueReferenced() const override { return ValueReferenced(Direction::V); }
  double HorizontalValueReferenced() const override { return ValueReferenced(Direction::H); }
  bool IsReferencePoint() const override { return m_References.IsReferencePoint(*this); }
  void SetIsReferencePoint(bool value) override;
  // Feet have neither offsets of their own nor names.
  double HorizontalReferenceOffset() const override { return 0; }
  void SetHorizontalReferenceOffset(double) override {}
  double VerticalReferenceOffset() const override { return 0; }
  void SetVerticalReferenceOffset(double) override {}
  QString Name() const override { return {}; }

 private:
  TrainMachine const& m_Machine;
  TrainReferenceHandler& m_References;
  double m_Distance = 0;
};

class TrainMachine {
 public:
  explicit TrainMachine(TrainReferenceHandler& references) : m_References(references) {}
  TrainMachine(TrainMachine const&) = delete;
  TrainMachine& operator=(TrainMachine const&) = delete;

  // Null at the ends of the train.
  TrainCoupling* LeftCoupling = nullptr;
  TrainCoupling* RightCoupling = nullptr;

  std::vector<std::shared_ptr<TrainFoot>> const& Feet() const { return m_Feet; }
  TrainFoot& AddFoot() { return *m_Feet.emplace_back(std::make_shared<TrainFoot>(*this, m_References)); }
  // Replaces the feet of a machine that has none, and is not among them. Null until added.
  std::shared_ptr<TrainFoot> const& VirtualFoot() const { return m_VirtualFoot; }
  TrainFoot& AddVirtualFoot() { return *(m_VirtualFoot = std::make_shared<TrainFoot>(*this, m_References)); }

 private:
  TrainReferenceHandler& m_References;
  std::vector<std::shared_ptr<TrainFoot>> m_Feet;
  std::shared_ptr<TrainFoot> m_VirtualFoot;
};

}  // namespace Kavrel::Orvo
