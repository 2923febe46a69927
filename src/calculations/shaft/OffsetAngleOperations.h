#pragma once

#include <vector>

#include "calculations/shaft/IOffsetAngle.h"
#include "platform/Event.h"

namespace Kavrel::Orvo {

// Four stored values: a copy of a result, or a set to calculate with.
class OffsetAngleOperations : public IOffsetAngle {
 public:
  OffsetAngleOperations() = default;
  explicit OffsetAngleOperations(double all) : m_Lines{{all, all}, {all, all}} {}
  explicit OffsetAngleOperations(IOffsetAngle const& source);

  double Offset(Direction direction) const override { return m_Lines[direction].Offset; }
  double Angle(Direction direction) const override { return m_Lines[direction].Angle; }
  void Set(Direction direction, double offset, double angle);
  void Add(IOffsetAngle const& source);
  void Subtract(IOffsetAngle const& source);

 private:
  struct Line {
    double Offset = 0;
    double Angle = 0;
  };
  ByDirection<Line> m_Lines;
};

// Four values with a change event, for thermal compensation and simulated moves.
class NotifiedOffsetAngle : public IOffsetAngle {
 public:
  double Offset(Direction direction) const override { return m_Values.Offset(direction); }
  double Angle(Direction direction) const override { return m_Values.Angle(direction); }
  void Set(Direction direction, double offset, double angle);
  void SetAllValues(double horizontalAngle, double horizontalOffset, double verticalAngle, double verticalOffset);
  void Clear() { SetAllValues(0, 0, 0, 0); }
  // One of the four is not 0.
  bool IsAssigned() const;

  Event<> OffsetAngleChanged;

 private:
  OffsetAngleOperations m_Values;
};

// The sum of several sources, computed at each read. The sources must outlive it.
class SumOffsetAngle : public IOffsetAngle {
 public:
  explicit SumOffsetAngle(std::vector<IOffsetAngle const*> sources) : m_Sources(std::move(sources)) {}

  double Offset(Direction direction) const override;
  double Angle(Direction direction) const override;

 private:
  std::vector<IOffsetAngle const*> m_Sources;
};

}  // namespace Kavrel::Orvo
