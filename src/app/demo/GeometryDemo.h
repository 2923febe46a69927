#pragma once

#include <optional>

#include "devices/demo/DemoMachine.h"

namespace Kavrel::Orvo {

class ProgramHost;

// Plays the technician in the flatness and twist programs: puts the movable demo detector on the active point of a
// foundation that sags a little and has one high corner. It only changes the demo settings.
class GeometryDemo {
 public:
  // In mm: how far the last corner is above the plane through the other three.
  static constexpr double HighCorner = 0.32;

  GeometryDemo(FrameLoop& frames, DemoSettings& settings, ProgramHost const& programs);

 private:
  void OnFrame();

  DemoSettings& m_Settings;
  ProgramHost const& m_Programs;
  std::optional<DemoMachine> m_Machine;
  Subscription m_Frame;
};

}  // namespace Kavrel::Orvo
