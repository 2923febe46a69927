#pragma once

#include <array>
#include <optional>

#include "calculations/shaft/SimpleShaftMachine.h"
#include "calculations/shaft/SimpleShaftThermalGrowth.h"

namespace Kavrel::Orvo {

// Two coupled machines: the coupling result with thermal growth, and the resulting value at every foot. Everything is
// computed when it is read.
class SimpleShaftCalcObject : public IOffsetAngle {
 public:
  explicit SimpleShaftCalcObject(bool useAdjustedResult) { OffsetAngleObject.UseAdjustedResult = useAdjustedResult; }

  // Holds the coupling's distances and readings.
  OffsetAngle OffsetAngleObject;
  double Diameter = NAN;  // of the coupling, to show its angle as a gap
  SimpleShaftMachine Smachine{true};
  SimpleShaftMachine Mmachine{false};
  SimpleShaftThermalGrowth ThermalGrowth;

  double Offset(Direction direction) const override;
  double Angle(Direction direction) const override;
  double Gap(Direction direction) const { return Angle(direction) * Diameter; }

  // Replays a stored live reading with the offset that was stored with it.
  void SetLiveValue(OffsetAngleDataPair const& pair, PSDOffset const& offset);

  // How far the foot is off the reference line: the stationary shaft, or the line through the locked feet. NaN for a
  // foot that does not exist.
  double FootValue(SimpleShaftFoot foot, Direction direction) const;
  std::vector<double> FootValues(bool belongsToSmachine, Direction direction) const;

  // Declares two feet immovable, so that the others are the ones to move. Feet that do not exist lock nothing.
  void LockFeet(SimpleShaftFoot foot1, SimpleShaftFoot foot2);
  void ClearAllLockedFeet() { m_LockedFeet.reset(); }
  bool HasLockedFeet() const { return m_LockedFeet.has_value(); }
  std::optional<std::array<SimpleShaftFoot, 2>> const& GetLockedFeet() const { return m_LockedFeet; }
  // Whether both locked feet are on that machine.
  bool SisLocked() const { return AreLockedOn(true); }
  bool MisLocked() const { return AreLockedOn(false); }
  // A lock follows its foot and is removed with it.
  void DeleteFoot(SimpleShaftFoot foot);

 private:
  struct Line {
    double Offset = 0;
    double Incline = 0;
  };
  SimpleShaftMachine const& Machine(SimpleShaftFoot foot) const { return foot.BelongsToSmachine ? Smachine : Mmachine; }
  double GlobalDistance(SimpleShaftFoot foot) const;
  double ShaftLineAt(SimpleShaftFoot foot, Direction direction) const;
  Line ReferenceLine(Direction direction) const;
  bool AreLockedOn(bool isSmachine) const;

  std::optional<std::array<SimpleShaftFoot, 2>> m_LockedFeet;
};

}  // namespace Kavrel::Orvo
