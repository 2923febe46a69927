#pragma once

#include <QColor>
#include <QStringList>
#include <map>
#include <memory>

#include "calculations/numerics/NaNFirst.h"
#include "calculations/tolerances/OffsetAngleTolerance.h"

namespace Kavrel::Orvo {

// The limits for a coupling by the speed of its machines.
class ShaftCouplingToleranceTable {
 public:
  using Rows = std::map<double, OffsetAngleTolerance, NaNFirst>;

  ShaftCouplingToleranceTable(QString name, UnitSystem unitSystem, TrainItemType couplingType, bool isStandardTable,
                              QStringList gradeKeys = {});

  QString Name;
  Kavrel::Orvo::UnitSystem UnitSystem;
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
  // By speed, the one for no speed first.
  Rows const& ToleranceList() const { return m_Rows; }

  // Beyond the last band its row goes on.
  OffsetAngleTolerance const& ByRPM(double speed) const;
  OffsetAngleTolerance const& ByCriterion(double speed) const { return ByRPM(speed); }
  OffsetAngleTolerance const* ByName(QString const& name) const;

  // By grade + 1, cut to what there is.
  QColor GetToleranceLevelBackgroundColor(int index) const;
  QColor GetToleranceLevelForegroundColor(int index) const;
  // White and transparent for a value that is not graded.
  QColor GradingBackground(int grade) const;
  QColor GradingForeground(int grade) const;
  bool NoToleranceColor(int grade) const;
  QString GetToleranceLevelTranslationKey(int grade) const;

  bool operator==(ShaftCouplingToleranceTable const& other) const {
    return Name == other.Name && m_Rows == other.m_Rows;
  }

 private:
  Rows m_Rows;
};

}  // namespace Kavrel::Orvo
