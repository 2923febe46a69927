#pragma once

#include <QPointer>
#include <optional>

#include "app/demo/DemoPlayer.h"
#include "app/demo/DemoTrain.h"
#include "app/demo/SoftfootDemo.h"
#include "devices/demo/DemoMachine.h"

namespace Kavrel::Orvo {

namespace Shaft {
class ShaftProgram;
}

// In shaft alignment: turns the shafts to where the next value is taken, and moves the machine into place while its
// values are live. In the soft foot check, it loosens and tightens the bolts.
class ShaftDemo : public DemoPlayer {
 public:
  using DemoPlayer::DemoPlayer;

 private:
  // The work on one plane of the machine.
  struct Correction {
    ModelMachine::Plane From;
    // The error of the measurement: what the page reads minus where the machine is. The machine is moved until the page
    // reads 0.00, as a technician does it.
    ModelMachine::Plane Error{};
    double Seconds = 0;  // for which the plane has been live
  };

  void OnFrame(double elapsed) override;
  void Measure(double seconds);
  void LevelFlange();
  void Adjust(int coupling, double seconds);
  void Correct(int coupling, Direction direction, double seconds);
  bool IsCorrected(Direction direction) const;

  QPointer<Shaft::ShaftProgram> m_Program;
  std::optional<DemoMachine> m_Machine;
  QString m_Measurement;  // whose machines m_Train are
  DemoTrain m_Train;
  bool m_IsShimmed = false;
  ByDirection<std::optional<Correction>> m_Corrections;
  std::optional<SoftfootDemo> m_Softfoot;  // while that program runs
  std::pair<int, bool> m_Moved;            // the adjusted coupling, and whether the machine to its left is moved
};

}  // namespace Kavrel::Orvo
