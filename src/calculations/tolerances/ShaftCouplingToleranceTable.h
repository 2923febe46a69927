#pragma once

#include <QColor>
#include <QStringList>
#include <memory>

#include "calculations/numerics/NaNFirst.h"
#include "calculations/tolerances/ToleranceTable.h"

namespace Kavrel::Orvo {

// The limits for a coupling by the speed of its machines.
class ShaftCouplingToleranceTable : public ToleranceTable<double, NaNFirst> {
 public:
  ShaftCouplingToleranceTable(QString name, Kavrel::Orvo::UnitSystem unitSystem, TrainItemType couplingType,
                              bool isStandardTable, QStringList gradeKeys = {});

  TrainItemType CouplingType;
  bool IsStandardTable;  // built in: the user may not delete it
  // Lexicon keys of the grades from 0 on. The colours have one more before them, for values outside all limits.
  QStringList ToleranceGradingLanguageKeys;
  std::vector<QColor> BackgroundColors;
  std::vector<QColor> ForegroundColors;

  // The row holds below the given speed in revolutions per second; the row under NaN holds for no speed. Throws
  // std::invalid_argument for a row that contradicts the table, or whose limits are unusable.
  void Add(double speed, OffsetAngleTolerance row);
  // The same under the row's own limit, in revolutions per minute.
  void Add(OffsetAngleTolerance row);

  // Beyond the last band, that band's row applies.
  OffsetAngleTolerance const& ByRPM(double speed) const;
  OffsetAngleTolerance const& ByCriterion(double speed) const { return ByRPM(speed); }

  // Indexed by grade + 1, clamped to the list.
  QColor GetToleranceLevelBackgroundColor(int index) const;
  QColor GetToleranceLevelForegroundColor(int index) const;
  // White and transparent for a value that is not graded.
  QColor GradingBackground(int grade) const;
  QColor GradingForeground(int grade) const;
  bool NoToleranceColor(int grade) const;
  QString GetToleranceLevelTranslationKey(int grade) const;
};

}  // namespace Kavrel::Orvo
