#pragma once

#include "devices/demo/DemoSettings.h"

namespace Kavrel::Orvo {

class ProgramHost;

// Plays the technician at the demo belt device: while the measurement page shows its values, the misaligned motor is
// shimmed, turned and shifted into place, in that order. It only changes the demo settings.
class BeltDemo {
 public:
  BeltDemo(FrameLoop& frames, DemoSettings& settings, ProgramHost const& programs);

 private:
  void OnFrame(double elapsed);

  DemoSettings& m_Settings;
  ProgramHost const& m_Programs;
  double m_LiveSeconds = 0;
  Subscription m_Frame;
};

}  // namespace Kavrel::Orvo
