#include "app/demo/DemoTrain.h"

#include <numeric>
#include <random>

#include "calculations/tolerances/ShaftDefaultToleranceTables.h"
#include "programs/shaft/model/tests/SetupFixture.h"

namespace Kavrel::Orvo::Shaft {
namespace {

// Measures and moves the machines of the demo as the pages do, without a window.
class DemoTrainTest : public SetupFixture {
 protected:
  void Start(int machines) {
    SetupFixture::Start(ShaftAppMode::Train);
    while (Data->MachineCount() < machines) Data->AddMachine();
    Data->SetDistanceValue(0, 1, 350);
    for (int c = 0; c < Data->CouplingCount(); ++c) {
      ModelMachine& at = Train.At(c);
      std::tie(at.SC, at.SM, at.MF1, at.F1F2) = std::tuple(70 + 10 * c, 190 + 5 * c, 160 - 10 * c, 500 + 50 * c);
      EnterDistancesOf(at, *Data, c);
      if (c > 0) Data->SetDistanceValue(c, 2, 210);
    }
    Data->SetDistanceValue(0, 2, 230);
  }
  QDateTime NextMinute() { return m_Clock = m_Clock.addSecs(60); }

  void Measure(int coupling) {
    auto const measurement = Data->CreateNewMeasurement(coupling);
    measurement->SetMethod(MeasurementMethod::NineTwelveThree);
    for (double const angle : {90, 0, -90}) {
      DetectorValuePair pair = ReadingsOf(Train.At(coupling), angle);
      pair.TimeStamp = NextMinute();
      measurement->ValuesCollection().Add(pair, true);
    }
  }
  void Move(int machine, int coupling) {
    bool const isLeft = machine == coupling;
    for (Direction const direction : Directions) {
      ShaftCalcContext const context = AsLeft();
      Train.Move(context, coupling, isLeft, direction, DemoTrain::Goal(context, coupling, isLeft, direction));
      DetectorValuePair pair = ReadingsOf(Train.At(coupling), direction == Direction::V ? 0 : -90);
      pair.LiveMethod =
          direction == Direction::V ? OffsetAngleLiveMethod::VLiveNarrow : OffsetAngleLiveMethod::HLiveNarrow;
      pair.Adjustment =
          isLeft ? MeasurementAdjustment::AdjustmentToTheLeft : MeasurementAdjustment::AdjustmentToTheRight;
      pair.TimeStamp = NextMinute();
      Data->LastMeasurement(coupling)->AdjustmentCollection().Add(pair, true);
      Data->SetIsAdjusted(true);
    }
  }
  void ExpectAligned() {
    ShaftCalcContext const context = AsLeft();
    for (int c = 0; c < Data->CouplingCount(); ++c) {
      for (Direction const d : Directions) {
        auto const& calculated = context.Couplings()[c].Result->CouplingOffsetAngle();
        EXPECT_NEAR(Train.Plane(c, d).Offset, 0, 0.001) << "coupling " << c;
        EXPECT_NEAR(Train.Plane(c, d).Angle * 1000, 0, 0.001) << "coupling " << c;
        EXPECT_NEAR(calculated.Offset(d), 0, 0.002) << "coupling " << c;
        EXPECT_NEAR(calculated.Angle(d) * 1000, 0, 0.01) << "coupling " << c;
      }
    }
  }

  DemoTrain Train{ShaftAppMode::Train};
  std::mt19937 Random{7};

 private:
  QDateTime m_Clock{QDate(2025, 3, 4), QTime(8, 0)};
};

TEST_F(DemoTrainTest, EveryOrderOfMeasuringAndMovingEndsInLine) {
  for (int machines = 2; machines <= 6; ++machines) {
    for (int run = 0; run < 6; ++run) {
      SCOPED_TRACE(testing::Message() << machines << " machines, run " << run);
      Train = DemoTrain(ShaftAppMode::Train);
      Start(machines);
      std::vector<int> couplings(machines - 1), moved(machines - 1);
      std::iota(couplings.begin(), couplings.end(), 0);
      std::iota(moved.begin(), moved.end(), 1);
      std::ranges::shuffle(couplings, Random);
      std::ranges::shuffle(moved, Random);
      for (int const coupling : couplings) Measure(coupling);
      for (int const machine : moved) {
        bool const isAtItsRight = machine < machines - 1 && Random() % 2 == 0;
        Move(machine, isAtItsRight ? machine : machine - 1);
      }
      ExpectAligned();
    }
  }
}

TEST_F(DemoTrainTest, NoValueIsOnALimit) {
  auto const expectAwayFrom = [](std::vector<double> const& limits, double value, double noise) {
    for (double const limit : limits) EXPECT_FALSE(std::abs(std::abs(value) - limit) < noise) << value;
  };
  for (auto const& [mode, couplings] : {std::pair(ShaftAppMode::Train, 5), {ShaftAppMode::Vertical, 1}}) {
    for (int coupling = 0; coupling < couplings; ++coupling) {
      ModelMachine const found = DemoTrain::Found(mode, coupling);
      for (auto const& table : ShaftDefaultToleranceTables::All()) {
        for (auto const& [speed, row] : table->ToleranceList()) {
          for (auto const& plane : {found.V, found.H}) {
            expectAwayFrom(row.Offset.Limits, plane.Offset, 0.003);
            expectAwayFrom(row.Angle.Limits, plane.Angle, 0.00003);
          }
        }
      }
    }
  }
}

// Where the boxes show no values yet, the coupling is taken to zero.
TEST_F(DemoTrainTest, MovingBeforeTheOtherCouplingsAreMeasured) {
  Start(4);
  for (int const coupling : {0, 2, 1}) {
    Measure(coupling);
    Move(coupling + 1, coupling);
    EXPECT_NEAR(Train.At(coupling).V.Offset, 0, 0.001);
  }
  // After a restart the machines stand as they were left.
  for (Direction const d : Directions) {
    EXPECT_GT(std::abs(Train.Plane(2, d).Offset), 0.1);
    EXPECT_NEAR(DemoTrain(*Data).Plane(2, d).Offset, Train.Plane(2, d).Offset, 0.002);
    EXPECT_NEAR(DemoTrain(*Data).Plane(2, d).Angle * 1000, Train.Plane(2, d).Angle * 1000, 0.01);
  }
  Move(3, 2);
  ExpectAligned();
}

}  // namespace
}  // namespace Kavrel::Orvo::Shaft
