#pragma once

#include "devices/demo/DemoSettings.h"
#include "devices/demo/ModelMachine.h"

namespace Kavrel::Orvo {

// Mounts the S and M demo devices on a model machine for as long as it lives, and turns its shafts. On a display unit
// with an accelerometer the user turns them by tilting. The demo level and laser then rest, too. Main thread.
class DemoMachine {
 public:
  // Degrees per second.
  static constexpr double GlideSpeed = 90, SweepSpeed = 20;

  DemoMachine(DemoSettings& settings, double startAngle);
  DemoMachine(DemoMachine const&) = delete;
  DemoMachine& operator=(DemoMachine const&) = delete;
  ~DemoMachine();

  // Each call is one step of so many seconds.
  void GlideTo(double angle, double seconds);
  void Sweep(double seconds) { SetAngle(Angle() - SweepSpeed * seconds); }

  double Angle() const { return -m_Settings.InclinometerBaseValue; }
  void SetAngle(double angle);
  // The devices read these shafts at the current angle.
  void Show(ModelMachine const& shafts);

 private:
  DemoSettings& m_Settings;
  double const m_SInclinometerOffset;
};

}  // namespace Kavrel::Orvo
