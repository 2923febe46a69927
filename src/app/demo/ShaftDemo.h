#pragma once

#include <QPointer>
#include <optional>

#include "app/demo/DemoTrain.h"
#include "app/demo/SoftfootDemo.h"
#include "devices/demo/DemoMachine.h"

namespace Kavrel::Orvo {

class ProgramHost;
namespace Shaft {
class ShaftProgram;
}

// Plays the technician at the demo devices while the shaft program runs: turns the shafts to where the next value is
// taken, and moves the machine into place while its values are live. It only changes the demo settings.
class ShaftDemo {
 public:
  ShaftDemo(FrameLoop& frames, DemoSettings& settings, ProgramHost const& programs);

 private:
  // The work on one plane of the machine.
  struct Correction {
    ModelMachine::Plane From;
    // The error of the measurement: what the page reads minus where the machine is. The machine is moved until the page
    // reads 0.00, as a technician does it.
    ModelMachine::Plane Error{};
    double Seconds = 0;  // for which the plane has been live
  };

  void OnFrame(double elapsed);
  void Measure(double seconds);
  void LevelFlange();
  void Adjust(int coupling, double seconds);
  void Correct(int coupling, Direction direction, double seconds);
  bool IsCorrected(Direction direction) const;

  DemoSettings& m_Settings;
  ProgramHost const& m_Programs;
  QPointer<Shaft::ShaftProgram> m_Program;
  std::optional<DemoMachine> m_Machine;
  QString m_Measurement;  // whose machines m_Train are
  DemoTrain m_Train;
  bool m_IsShimmed = false;
  ByDirection<std::optional<Correction>> m_Corrections;
  std::optional<SoftfootDemo> m_Softfoot;  // while that program runs
  std::pair<int, bool> m_Moved;            // the adjusted coupling, and whether the machine to its left is moved
  Subscription m_Frame;
};

}  // namespace Kavrel::Orvo
