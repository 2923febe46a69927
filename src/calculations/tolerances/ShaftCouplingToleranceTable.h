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
  // Lexicon keys of the grades, starting with grade 0. The colour lists start with one more colour, for values outside
  // all limits.
  QStringList ToleranceGradingLanguageKeys;
  std::vector<QColor> BackgroundColors;
  std::vector<QColor> ForegroundColors;

  // The row applies below the given speed in revolutions per second; the row for NaN applies when the speed is unknown.
  // Throws std::invalid_argument for a row that does not fit the table or has unusable limits.
  void Add(double speed, OffsetAngleTolerance row);
  // The same, with the row's own limit as the speed.
  void Add(OffsetAngleTolerance row);

  // Above the last band, the row of that band applies.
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
