#pragma once

namespace Kavrel::Orvo {

class TestSettings;

// Two shafts with a known misalignment, and what the detectors on them read. It starts as a typical small pump set.
// Lengths in mm; z counts from the S detector towards the movable machine. The shaft angle is in degrees: 90, 0 and -90
// at 9, 12 and 3 o'clock.
struct ModelMachine {
  // The movable shaft in one plane. Plus is too high, or too far towards 3 o'clock.
  struct Plane {
    double Offset = 0;  // at the coupling centre
    double Angle = 0;   // mm per mm
  };
  // As the device reports it.
  struct Reading {
    double Inclinometer, PsdX, PsdY;
  };

  double SC = 80, SM = 200, MF1 = 180, F1F2 = 400;
  // From a detector's fixture to its PSD.
  double FixtureOffset = 4.2;
  Plane V{0.40, -0.0010}, H{-0.25, 0.0006};

  double At(Plane const& plane, double z) const { return plane.Offset + plane.Angle * (z - SC); }
  double F1(Plane const& plane) const { return At(plane, SM + MF1); }
  double F2(Plane const& plane) const { return At(plane, SM + MF1 + F1F2); }
  // The distances as the user enters them; one that is not entered stays. After a measurement the devices go on reading
  // the same, so the shafts stand as it found them.
  void SetDistances(double sm, double sc, bool isMeasured);
  // Raises the two foot pairs, or moves them towards 3 o'clock; `plane` is V or H of this machine.
  void MoveFeet(Plane& plane, double first, double second) const;

  Reading S(double shaftAngle) const;
  Reading M(double shaftAngle) const;
  // The test devices read this machine at that angle, until the next call.
  void ShowOn(TestSettings& settings, double shaftAngle) const { ShowOn(settings, shaftAngle, shaftAngle); }
  // The same with uncoupled shafts.
  void ShowOn(TestSettings& settings, double angleS, double angleM) const;
};

}  // namespace Kavrel::Orvo
