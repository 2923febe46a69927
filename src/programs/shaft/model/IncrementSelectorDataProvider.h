#pragma once

#include <QStringList>
#include <vector>

#include "foundation/NotifyPropertyChangedBase.h"

namespace Kavrel::Orvo {
class UnitAndResolutionHandler;
}

namespace Kavrel::Orvo::Shaft {

// The step sizes of the adjustment guide, in the unit system that is selected at construction.
class IncrementSelectorDataProvider : public NotifyPropertyChangedBase {
  Q_OBJECT
  NOTIFIED(QStringList, Increments)
  NOTIFIED(QString, CurrentIncrement)

 public:
  // `unit` is appended to each text as it is.
  IncrementSelectorDataProvider(UnitAndResolutionHandler const& units, QString const& unit);

  // The selected step in mm; 0 when CurrentIncrement is not among the texts.
  double IncrementValue() const;
  // The longest number, for sizing the selector.
  QString const& MaxValue() const { return m_MaxValue; }

 private:
  std::vector<double> m_Values;
  QString m_MaxValue;
};

}  // namespace Kavrel::Orvo::Shaft
