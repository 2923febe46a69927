#pragma once

#include "programs/indexing/laser/LaserAxis.h"

namespace Kavrel::Orvo {
class ConfigManager;
}

// The index offsets that lasers had before a calibration overwrote them. They are kept in the configuration, so that
// they outlive a lost link and a crash. The laser must have reported its state.
namespace Kavrel::Orvo::Indexing::OffsetBackup {

// Does nothing when the axis has a backup already: its present offsets are then those of an unfinished calibration.
void Keep(ConfigManager& config, IDevice const& laser, SpiritLevelDirection direction, AxisValues const& offsets);
// Empty without a backup. A backup is dropped when the laser has stored a newer calibration of the axis.
std::optional<AxisValues> Find(ConfigManager& config, IDevice const& laser, SpiritLevelDirection direction);
void Forget(ConfigManager& config, std::int32_t serialNumber, SpiritLevelDirection direction);

}  // namespace Kavrel::Orvo::Indexing::OffsetBackup
