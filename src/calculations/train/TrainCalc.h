#pragma once

#include "calculations/straightness/StraightnessBestFit.h"
#include "calculations/train/TrainCoupling.h"

namespace Kavrel::Orvo {

// A row of machines joined by couplings, placed on one line: each coupling's values carry on to everything right of it,
// and all values are judged against a reference line through reference feet or fitted to all feet.
class TrainCalc : private IStraightnessMeasurementPoints {
 public:
  TrainCalc() = default;
  TrainCalc(TrainCalc const&) = delete;
  TrainCalc& operator=(TrainCalc const&) = delete;

  // To be called first. A coupling without misalignment left of all machines, through which the leftmost machine can be
  // moved; it is not among the couplings.
  void AddDummyFirstCoupling();
  // Brings the coupling to the machine before it.
  TrainMachine& AddMachineLast();

  std::vector<std::unique_ptr<TrainMachine>> const& Machines() const { return m_Machines; }
  // Coupling i joins machines i and i + 1.
  std::vector<std::unique_ptr<TrainCoupling>> const& Couplings() const { return m_Couplings; }
  TrainCoupling* DummyFirstCoupling() const { return m_DummyFirstCoupling.get(); }
  // Of all machines from left to right, without virtual ones.
  std::vector<TrainFoot*> Feet() const;

  TrainReferenceHandler ReferenceHandler;
  StraightnessBestFit BestFit{*this, ReferenceHandler};

 private:
  std::vector<double> DistancesWithValues() const override;
  std::vector<double> HorizontalValues() const override;
  std::vector<double> VerticalValues() const override;
  std::vector<double> HorizontalRawValues() const override;
  std::vector<double> VerticalRawValues() const override;
  IStraightnessPoint& PointWithValues(int index) const override { return *Feet().at(index); }

  std::unique_ptr<TrainCoupling> m_DummyFirstCoupling;
  std::vector<std::unique_ptr<TrainCoupling>> m_Couplings;
  std::vector<std::unique_ptr<TrainMachine>> m_Machines;
};

}  // namespace Kavrel::Orvo
