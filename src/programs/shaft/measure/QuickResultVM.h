#pragma once

#include <memory>

#include "gui/controls/results/ResultValues.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo::Shaft {

class ShaftMeasurementInstance;
struct ShaftProgramContext;

// A row of the quick table: the result of one measurement, as measured or with its live adjustments.
class QuickResultVM : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  // Among the measurements of the coupling, from 1.
  Q_PROPERTY(int Index MEMBER Index CONSTANT)
  Q_PROPERTY(bool IsAdjusted MEMBER IsAdjusted CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ResultValues Values READ GetValues NOTIFY ValuesChanged)
  NOTIFIED_READONLY(int, Points)
  NOTIFIED_READONLY(bool, QualityAvailable)
  NOTIFIED_READONLY(bool, QualityIsEnabled)
  NOTIFIED_READONLY(QString, QualityText)

 public:
  QuickResultVM(ShaftProgramContext const& context, std::shared_ptr<ShaftMeasurementInstance> instance, int index,
                bool isAdjusted);

  void Refresh();
  // Follows a running sweep.
  void AddListeners();
  void RemoveListeners() { m_ValuesChanged.Reset(); }

  std::shared_ptr<ShaftMeasurementInstance> const Instance;
  int Index;
  bool IsAdjusted;
  ResultValues Values;
  Q_SIGNAL void ValuesChanged();

 private:
  ResultValues GetValues() const { return Values; }
  void UpdateQualityText();

  ShaftProgramContext const& m_Context;
  int m_RatedPoints = 0;
  Subscription m_ValuesChanged;
};

}  // namespace Kavrel::Orvo::Shaft
