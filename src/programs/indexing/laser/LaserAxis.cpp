/*
 * Finds the tilt, inclinometer and calibration properties that belong to one axis of a laser, so
 * that callers need not tell the axes apart.
 */
#include "programs/indexing/laser/LaserAxis.h"

#include <array>

namespace Kavrel::Orvo::Indexing {
namespace {

template <class Kind, class Property>
Property& OfAxis(IDevice const& laser, SpiritLevelDirection direction, Property Kind::*x, Property Kind::*y,
                 Property Kind::*z) {
  // The direction is the index, so Y, with value 1, picks y; the enum must keep the order X, Y, Z.
  // The laser must have the function, which HasReportedOffsets checks.
  return laser.Function<Kind>()->*std::array{x, y, z}[static_cast<std::size_t>(direction)];
}

}  // namespace

bool HasReportedOffsets(IDevice const& laser) {
  return std::ranges::all_of(std::array{Tilt::Id, Inclinometer::Id, Operation::Id}, [&](DeviceFunction id) {
    return laser.Function(id) && laser.Function(id)->IsInitialized();
  });
}

LaserAxis::LaserAxis(IDevice const& laser, SpiritLevelDirection direction)
    : Tilt(OfAxis(laser, direction, &Orvo::Tilt::X, &Orvo::Tilt::Y, &Orvo::Tilt::Z)),
      Inclinometer(
          OfAxis(laser, direction, &Orvo::Inclinometer::IncZX, &Orvo::Inclinometer::IncZY, &Orvo::Inclinometer::IncXY)),
      Calibration(OfAxis(laser, direction, &Operation::XAxis, &Operation::YAxis, &Operation::ZAxis)) {}

}  // namespace Kavrel::Orvo::Indexing
