#include "calculations/shaft/OffsetAngleOperations.h"

#include <algorithm>

namespace Kavrel::Orvo {

OffsetAngleOperations::OffsetAngleOperations(IOffsetAngle const& source) {
  for (Direction const d : Directions) Set(d, source.Offset(d), source.Angle(d));
}

void OffsetAngleOperations::Set(Direction direction, double offset, double angle) {
  m_Lines[direction] = {offset, angle};
}

void OffsetAngleOperations::Add(IOffsetAngle const& source) {
  for (Direction const d : Directions) Set(d, Offset(d) + source.Offset(d), Angle(d) + source.Angle(d));
}

void OffsetAngleOperations::Subtract(IOffsetAngle const& source) {
  for (Direction const d : Directions) Set(d, Offset(d) - source.Offset(d), Angle(d) - source.Angle(d));
}

void NotifiedOffsetAngle::Set(Direction direction, double offset, double angle) {
  m_Values.Set(direction, offset, angle);
  OffsetAngleChanged();
}

void NotifiedOffsetAngle::SetAllValues(double horizontalAngle, double horizontalOffset, double verticalAngle,
                                       double verticalOffset) {
  m_Values.Set(Direction::H, horizontalOffset, horizontalAngle);
  m_Values.Set(Direction::V, verticalOffset, verticalAngle);
  OffsetAngleChanged();
}

bool NotifiedOffsetAngle::IsAssigned() const {
  return std::ranges::any_of(Directions, [this](Direction d) { return Offset(d) != 0 || Angle(d) != 0; });
}

double SumOffsetAngle::Offset(Direction direction) const {
  double sum = 0;
  for (auto const* source : m_Sources) sum += source->Offset(direction);
  return sum;
}

double SumOffsetAngle::Angle(Direction direction) const {
  double sum = 0;
  for (auto const* source : m_Sources) sum += source->Angle(direction);
  return sum;
}

}  // namespace Kavrel::Orvo
