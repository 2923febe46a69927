#pragma once

#include "calculations/straightness/StraightnessBestFit.h"
#include "calculations/straightness/StraightnessStatistics.h"
#include "calculations/train/TrainCoupling.h"

namespace Kavrel::Orvo {

// A row of machines that are joined by couplings. The values of a coupling move everything to its right. All values are
// relative to a reference line, which goes through reference feet or is fitted to all feet.
class TrainCalc : private IStraightnessMeasurementPoints {
 public:
  TrainCalc() = default;
  TrainCalc(TrainCalc const&) = delete;
  TrainCalc& operator=(TrainCalc const&) = delete;

  // Call this first, if at all. Adds a coupling without misalignment to the left of all machines, so that the leftmost
  // machine can be moved. It is not one of Couplings().
  void AddDummyFirstCoupling();
  // Also adds the coupling to the machine next to it.
  TrainMachine& AddMachineLast();
  // The same at the left end. Set the distances of the new coupling before you read any value.
  TrainMachine& AddMachineFirst();

  std::vector<std::unique_ptr<TrainMachine>> const& Machines() const { return m_Machines; }
  // Coupling i joins machines i and i + 1.
  std::vector<std::unique_ptr<TrainCoupling>> const& Couplings() const { return m_Couplings; }
  TrainCoupling* DummyFirstCoupling() const { return m_DummyFirstCoupling.get(); }
  // Of all machines from left to right, without virtual ones.
  std::vector<TrainFoot*> Feet() const;
  // Those that are reference points, and all others: of one machine, or of all.
  std::vector<TrainFoot*> GetFixedFeet(TrainMachine const* machine = nullptr) const { return FeetWhere(true, machine); }
  std::vector<TrainFoot*> GetMovableFeet(TrainMachine const* machine = nullptr) const {
    return FeetWhere(false, machine);
  }
  // For another train: removes all machines and couplings, and the reference line.
  void Clear();

  TrainReferenceHandler ReferenceHandler;
  StraightnessBestFit BestFit{*this, ReferenceHandler};
  StraightnessStatistics Statistics{*this};

 private:
  static void Join(TrainMachine& left, TrainCoupling& coupling, TrainMachine& right);
  std::vector<TrainFoot*> FeetWhere(bool isReferencePoint, TrainMachine const* machine) const;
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
