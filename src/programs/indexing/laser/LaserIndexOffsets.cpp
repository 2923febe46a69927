/*
 * Writes index offsets to a laser and makes sure the old ones can return. m_Accepted holds the
 * offsets in force and, by being set, marks an indexing under way. Clear, Apply and Propose all
 * end in Write, which backs up before it writes; Complete deletes the backup, while Abandon leaves
 * it to Restore.
 */
#include "programs/indexing/laser/LaserIndexOffsets.h"

#include "platform/Clock.h"
#include "programs/indexing/laser/OffsetBackup.h"

namespace Kavrel::Orvo::Indexing {
namespace {

constexpr std::array IndexedAxes{SpiritLevelDirection::X, SpiritLevelDirection::Y};

}  // namespace

void LaserIndexOffsets::Clear(IDevice& laser) {
  m_Accepted = BothAxes{};
  Apply(laser);
}

void LaserIndexOffsets::Apply(IDevice& laser) {
  if (m_Accepted) Write(laser, *m_Accepted);
}

void LaserIndexOffsets::Propose(IDevice& laser, SpiritLevelDirection direction, AxisValues const& offsets) {
  // Starts from the accepted values, so that a proposal for Y keeps X. Outside an indexing,
  // value() throws.
  m_Proposed = m_Accepted.value();
  m_Proposed.at(static_cast<std::size_t>(direction)) = offsets;
  Write(laser, m_Proposed);
}

void LaserIndexOffsets::Write(IDevice& laser, BothAxes const& offsets) {
  if (!HasReportedOffsets(laser)) return;
  m_Writes.Begin();
  for (auto const direction : IndexedAxes) {
    AxisValues const old = LaserAxis(laser, direction).IndexOffsets();
    // Read before the write, and skipped if either offset is NaN.
    if (old.IsValid()) OffsetBackup::Keep(m_Config, laser, direction, old);
    m_Writes.SetOffsets(laser, direction, offsets[static_cast<std::size_t>(direction)]);
  }
}

void LaserIndexOffsets::Store(IDevice& laser, SpiritLevelDirection direction) {
  m_Writes.Begin();
  m_Writes.StoreCalibration(laser, direction);
}

void LaserIndexOffsets::Complete(IDevice const& laser) {
  m_Accepted.reset();
  // With a backup left, Restore would overwrite the offsets just stored.
  for (auto const direction : IndexedAxes) OffsetBackup::Forget(m_Config, laser.SerialNumber(), direction);
}

void LaserIndexOffsets::Abandon() {
  m_Accepted.reset();
  m_NextRestore.clear();
}

void LaserIndexOffsets::Restore(IDevice& device) {
  if (m_Accepted || device.Type() != UnitType::Laser) return;
  double& next = m_NextRestore[device.SerialNumber()];
  // A laser that comes back is tried at once, without waiting out the limit.
  if (!HasReportedOffsets(device)) next = 0;
  if (!HasReportedOffsets(device) || m_Clock.Seconds() < next) return;
  next = m_Clock.Seconds() + LaserWrites::AnswerTimeLimit;

  std::map<SpiritLevelDirection, AxisValues> backups;
  for (auto const direction : IndexedAxes) {
    if (auto const old = OffsetBackup::Find(m_Config, device, direction)) backups[direction] = *old;
  }
  if (backups.empty()) return;
  // The backup is deleted only in this callback, so an attempt that does not get that far is
  // repeated. The serial number is copied because the callback may run after this function has
  // returned.
  m_Writes.Begin([&config = m_Config, serialNumber = device.SerialNumber()] {
    for (auto const direction : IndexedAxes) OffsetBackup::Forget(config, serialNumber, direction);
  });
  for (auto const& [direction, old] : backups) m_Writes.SetOffsets(device, direction, old);
}

}  // namespace Kavrel::Orvo::Indexing
