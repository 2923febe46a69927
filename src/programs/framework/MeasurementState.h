#pragma once

namespace Kavrel::Orvo {

// Whether a program can take a value now, and if not, why.
enum class MeasurementState {
  Misaligned,  // the detectors are at different angles
  MissTarget,
  Ready,
  Positioning,
  DetectorsMissing,
  Registering,    // a sweep is being recorded
  Blocking,       // too near an angle that is measured already
  WrongDetector,  // different models, or not the devices that the measurement was started with
  Obstacles,      // a beam does not reach its detector
  Finishing       // a sweep waits for its last reading
};

}  // namespace Kavrel::Orvo
