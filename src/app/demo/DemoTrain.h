#pragma once

#include <map>

#include "calculations/shaft/IOffsetAngle.h"
#include "devices/demo/ModelMachine.h"
#include "foundation/types/Enumerations.h"

namespace Kavrel::Orvo {

namespace Shaft {
class ShaftCalcContext;
class ShaftDataModel;
}  // namespace Shaft

// The machines on which the demo devices are mounted in the shaft program: the real state, which the program only
// knows as far as it was measured.
class DemoTrain {
 public:
  // How the shafts stand at a coupling before anybody has moved a machine.
  static ModelMachine Found(ShaftAppMode mode, int coupling);

  explicit DemoTrain(ShaftAppMode mode = ShaftAppMode::Horizontal) : m_Mode(mode) {}
  // As the measurement left them: the user goes on with it after a restart.
  explicit DemoTrain(Shaft::ShaftDataModel const& measurement);

  // What the devices read at that coupling.
  ModelMachine& At(int coupling) { return m_Couplings.try_emplace(coupling, Found(m_Mode, coupling)).first->second; }
  ModelMachine::Plane& Plane(int coupling, Direction direction);

  // Where the shafts stand at the coupling once the machine on that side is in place: its foot boxes read 0.00, or the
  // coupling does where they show no values. The program's values include the thermal compensation.
  static ModelMachine::Plane Goal(Shaft::ShaftCalcContext const& context, int coupling, bool isLeft,
                                  Direction direction);
  // Moves the machine on that side. The coupling at its other end takes the opposite change.
  void Move(Shaft::ShaftCalcContext const& context, int coupling, bool isLeft, Direction direction,
            ModelMachine::Plane const& to);
  // The user has entered other distances. The devices go on reading the same, unless they are mounted elsewhere.
  void FollowDistances(Shaft::ShaftDataModel const& measurement);

 private:
  ShaftAppMode m_Mode;
  std::map<int, ModelMachine> m_Couplings;
};

}  // namespace Kavrel::Orvo
