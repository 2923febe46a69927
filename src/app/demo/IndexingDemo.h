#pragma once

#include <QPointF>
#include <optional>

#include "platform/Event.h"

namespace Kavrel::Orvo {

class DemoSettings;
class FrameLoop;
class LayoutRootViewModel;
namespace Indexing {
class LaserIndexVM;
}

// Plays the technician at the demo laser and detector while a laser is indexed: levels, turns and adjusts the laser as
// each step asks. It only changes the demo settings.
class IndexingDemo {
 public:
  // What the demo laser's X and Y sensors read, without index offsets, when it is truly level.
  static constexpr QPointF TiltError{0.0004, -0.00025};

  IndexingDemo(FrameLoop& frames, DemoSettings& settings, LayoutRootViewModel const& root);

 private:
  struct Setup {
    QPointF Tilt;  // the laser's raw readings
    QPointF Spot;  // mm on the detector
  };
  struct Saved {
    bool SimulateValues;
    QPointF Tilt, Inclinometer;
  };

  void OnFrame(double elapsed);
  Setup Target(Indexing::LaserIndexVM const& indexing) const;

  DemoSettings& m_Settings;
  LayoutRootViewModel const& m_Root;
  std::optional<Saved> m_Saved;  // while the indexing runs
  Setup m_Setup;
  Subscription m_Frame;
};

}  // namespace Kavrel::Orvo
