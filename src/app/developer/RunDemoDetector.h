#pragma once

#include "app/developer/GUILogger.h"
#include "devices/demo/DemoDetectors.h"

namespace Kavrel::Orvo {

// Logs what two simulated devices measure, without any bus: the effect of the simulation's settings is seen at once.
class RunDemoDetector {
 public:
  RunDemoDetector(FrameLoop& frames, DemoSettings const& settings);
  ~RunDemoDetector() { m_Frames.Cancel(m_Reading); }

  GUILogger LoggerS{3}, LoggerM{3};

 private:
  void Read();

  FrameLoop& m_Frames;
  DemoOrvoHol m_SUnit, m_MUnit;
  FrameLoop::Ticket m_Reading;
};

}  // namespace Kavrel::Orvo
