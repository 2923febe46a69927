#pragma once

#include <array>
#include <map>

#include "programs/indexing/laser/LaserWrites.h"

namespace Kavrel::Orvo {
class Clock;
class ConfigManager;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Indexing {

// The X and Y index offsets of a laser during an indexing. The laser works with them at once, but stores them only when
// both axes are done. Until then its old offsets are in the OffsetBackup, from which they are written back.
// All functions do nothing with a laser that has not reported its state.
class LaserIndexOffsets {
 public:
  LaserIndexOffsets(ConfigManager& config, Clock const& clock) : m_Config(config), m_Clock(clock) {}

  // Begins an indexing: both axes work without offsets.
  void Clear(IDevice& laser);
  // Writes the offsets of the indexing under way again: a laser that was switched off has lost them.
  void Apply(IDevice& laser);
  // Writes new offsets for one axis. They count from Accept on; until then, Apply takes them back.
  void Propose(IDevice& laser, SpiritLevelDirection direction, AxisValues const& offsets);
  void Accept() { m_Accepted = m_Proposed; }
  // Asks the laser to store one axis. Call Complete when it has stored both.
  void Store(IDevice& laser, SpiritLevelDirection direction);
  void Complete(IDevice const& laser);
  // Ends an indexing that is not complete; the next Restore writes the old offsets back.
  void Abandon();
  // Outside an indexing: writes the old offsets back to a laser that has not confirmed them yet. Call it with every
  // update of a device; it tries at most once in AnswerTimeLimit.
  void Restore(IDevice& device);

  // The latest writes.
  LaserWrites const& Writes() const { return m_Writes; }

 private:
  using BothAxes = std::array<AxisValues, 2>;

  void Write(IDevice& laser, BothAxes const& offsets);

  ConfigManager& m_Config;
  Clock const& m_Clock;
  std::optional<BothAxes> m_Accepted;  // empty outside an indexing
  BothAxes m_Proposed;
  LaserWrites m_Writes;
  std::map<std::int32_t, double> m_NextRestore;  // by serial number
};

}  // namespace Kavrel::Orvo::Indexing
