#pragma once

#include "app/demo/EachFrame.h"
#include "devices/demo/DemoSettings.h"
#include "programs/framework/ProgramHost.h"

namespace Kavrel::Orvo {

// Base of the players: each plays the technician at the demo devices while its programs run. They only change the demo
// settings.
class DemoPlayer {
 public:
  DemoPlayer(FrameLoop& frames, DemoSettings& settings, ProgramHost const& programs)
      : m_Settings(settings),
        m_Programs(programs),
        m_Frame(EachFrame(frames, [this](double elapsed) { OnFrame(elapsed); })) {}
  virtual ~DemoPlayer() = default;

 protected:
  // With the seconds since the frame before; also while other programs run.
  virtual void OnFrame(double elapsed) = 0;

  DemoSettings& m_Settings;
  ProgramHost const& m_Programs;

 private:
  Subscription m_Frame;
};

}  // namespace Kavrel::Orvo
