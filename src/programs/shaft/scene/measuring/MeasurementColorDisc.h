#pragma once

#include <QColor>
#include <QList>
#include <optional>
#include <span>

#include "persistence/document/DetectorValuePair.h"

// The coloured ring shows where values were taken and where the next one should be. It has one colour for each degree,
// counted like a clock from 12, as seen from M: a value at the inclination a is at the degree -a.
namespace Kavrel::Orvo::Shaft {

namespace DiscColors {
inline constexpr QColor Taken{255, 235, 4};
inline constexpr QColor Free{0, 255, 0};
inline constexpr QColor Blocked{255, 0, 0};
inline constexpr QColor MultiPointBlocked{255, 111, 0};
inline constexpr QColor ToGo{255, 255, 255};
inline constexpr QColor Clear{0, 0, 0, 0};
}  // namespace DiscColors

using Readings = std::span<DetectorValuePair const>;

// From blocked at 0 to free at 100.
QColor GetBlendedColor(double percentage, bool isMultiPoint);
// Also for an uncoupled sweep.
QList<QColor> SwayloDisc(Readings readings, double zeroOffset);
QList<QColor> MultiPointDisc(Readings readings, double zeroOffset);
// Whether the shorter way from the first inclination to the second one is upwards.
bool IsTurnedForward(double first, double second);

// The degrees that a sweep has passed.
class SweepRecord {
 public:
  // Reads only the values that were added since the last call; fewer values than before start a new record.
  void Follow(Readings readings, double zeroOffset);
  QList<QColor> const& Colors() const { return m_Colors; }

 private:
  QList<QColor> m_Colors = QList<QColor>(360, DiscColors::Clear);
  std::size_t m_ValuesRead = 0;
  std::optional<int> m_LastAngle;
};

}  // namespace Kavrel::Orvo::Shaft
