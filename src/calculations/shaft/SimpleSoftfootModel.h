#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "calculations/shaft/SimpleShaftMachine.h"

namespace Kavrel::Orvo {

enum class SoftFootSide { None, Near, Far };
enum class SoftFootEnd { None, Front, Rear };
enum class SoftfootMachine { Left, Right };  // left is the stationary machine

// Names one of the eight feet. Both feet of a pair share one distance; the side only distinguishes their readings.
struct SoftfootFootName {
  SoftfootMachine Machine;
  SoftFootSide Side;
  SoftFootEnd End;

  bool operator==(SoftfootFootName const&) const = default;
};

// What both detectors read at one moment.
struct SoftfootReading {
  struct Spot {
    double Y = NAN;              // mm on the PSD
    double FixtureOffset = NAN;  // mm from the fixture, from which distances are measured, to the PSD
    double X = NAN;              // only for the model's horizontal offset and angle
  };
  Spot Stationary, Movable;
};

struct SimpleSoftfootFoot {
  std::vector<SoftfootReading> Values;  // oldest first
  bool MeasurementFinished = false;
};

// The soft foot check: one bolt after the other is loosened while both detectors stand still, and the shaft line shows
// how far the machine moves at that foot. All results are twice the change of the foot's value.
class SimpleSoftfootModel : public IOffsetAngle {
 public:
  OffsetAngleDistances CouplingDistances;
  // The distance between the detectors when they measured each machine. NaN: the present one.
  std::array<double, 2> MeasuredSM{NAN, NAN};
  SimpleShaftMachine Smachine{true};
  SimpleShaftMachine Mmachine{false};
  // After so many readings, the filters show nearly all of a movement. No foot counts as stable before.
  int SettlingReadings = 0;

  // From readings taken while both machines stand still.
  void UpdateDetectorNoiseLevel(std::span<SoftfootReading const> readings);
  void ClearNoiseLevel();

  // Adds one reading of the foot under test and returns that foot's result so far. This and every getter of a foot's
  // values throws std::logic_error for a machine with fewer than two foot pairs.
  double SetLiveValue(SoftfootReading const& reading, SoftfootFootName foot);
  // The height of the shaft line at that end of the machine, from the newest reading.
  double FootValueLive(SoftfootMachine machine, SoftFootEnd end) const;
  // The shaft line of the newest reading, at the coupling centre.
  double Offset(Direction direction) const override;
  double Angle(Direction direction) const override;

  // State of the foot under test. A foot is neither moving nor at rest until ten readings have arrived. Once it has
  // come to rest after a movement, it counts as moving when it leaves that position.
  bool FootMovementDetected(SoftfootFootName foot) const;
  bool FootIsMoving(SoftfootFootName foot) const;
  bool FootIsStable(SoftfootFootName foot) const;
  bool FootIsBackAtStartValue(SoftfootFootName foot) const;
  // The bolt was loosened and is being tightened again: further readings would not change the result.
  bool FootIsReturning(SoftfootFootName foot) const;

  // False when the foot has no readings. A finished foot that is measured again starts over.
  bool FinalizeFootMeasurement(SoftfootFootName foot);
  SimpleSoftfootFoot const& GetFoot(SoftfootFootName foot) const;
  // Takes the stored readings of a foot that was measured earlier.
  void UpdateFootFromHistory(SoftfootFootName foot, std::span<SoftfootReading const> readings);
  void ClearAllFeetData(SoftfootMachine machine);

  // In the order near-front, near-rear, far-rear, far-front; NaN for a foot without readings. The smallest result can
  // be subtracted from all of them.
  std::array<double, 4> CalculateFinalFootResults(SoftfootMachine machine, bool removeOffsetOfSmallestValue) const;

 private:
  struct Range {
    double Min = NAN;
    double Max = NAN;
    double Result() const { return NumberOrNone(2 * (Max - Min)); }
  };
  // The state of the foot under test, besides its readings.
  struct Tracking {
    SoftfootFootName Foot;
    int Readings = 0;
    int ReadingsSinceMovement = 0;
    std::optional<double> StartValue{};  // set once the foot has moved
    std::optional<double> RestValue{};   // set once it rests after that
    bool MovedDown = false;
  };

  SimpleSoftfootFoot& FootData(SoftfootFootName foot);
  double Lever(SoftfootReading const& reading, SoftfootMachine machine, SoftFootEnd end) const;
  double FootValue(SoftfootReading const& reading, SoftfootMachine machine, SoftFootEnd end) const;
  // How far the foot is from its start value, as a result. The foot must have moved.
  double DistanceFromStart(SoftfootFootName foot) const;
  Range RangeOf(std::span<SoftfootReading const> readings, SoftfootMachine machine, SoftFootEnd end) const;
  double Noise(SoftfootFootName foot) const;
  std::optional<double> LatestSpread(SoftfootFootName foot) const;

  std::array<std::array<SimpleSoftfootFoot, 4>, 2> m_Feet;
  double m_DetectorPeakToPeakNoise = 0;
  SoftfootReading m_Latest;
  std::optional<Tracking> m_Tracking;
};

}  // namespace Kavrel::Orvo
