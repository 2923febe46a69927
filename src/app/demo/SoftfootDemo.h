#pragma once

#include <array>

#include "devices/demo/ModelMachine.h"

namespace Kavrel::Orvo {

namespace Shaft {
class SoftfootProgram;
}

// Plays the technician in the soft foot program: loosens the bolt of the selected foot, so that the foot rises, and
// tightens it again.
class SoftfootDemo {
 public:
  // How far each foot of a machine rises, in mm. The third one is soft.
  static constexpr std::array<double, 4> Lifts{0.12, 0.13, 0.24, 0.125};

  // One step of so many seconds. Returns the shafts as the demo devices are to show them.
  ModelMachine Step(Shaft::SoftfootProgram const& program, ModelMachine shafts, double seconds);

 private:
  int m_Foot = 0;
  double m_Seconds = 0;  // for which the foot has been recorded
  bool m_MayTighten = false;
};

}  // namespace Kavrel::Orvo
