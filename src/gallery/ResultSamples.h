#pragma once

#include <QQmlEngine>

#include "foundation/units/UnitAndResolutionHandler.h"
#include "gui/controls/results/GradedLabelVM.h"
#include "gui/controls/results/IconSelector.h"
#include "gui/controls/results/ResultBoxVM.h"
#include "gui/controls/results/ResultValues.h"
#include "gui/framework/ObjectListModel.h"

namespace Kavrel::Orvo {

// Result boxes and graded labels in every grade.
class ResultSamples : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Boxes READ Boxes CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Labels READ Labels CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ResultValues Values READ Values CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ResultSymbols Symbols READ Symbols CONSTANT)

 public:
  ResultSamples();

 private:
  ObjectListModelBase* Boxes() { return &m_Boxes; }
  ObjectListModelBase* Labels() { return &m_Labels; }
  static ResultValues Values();
  static ResultSymbols Symbols() {
    return IconSelector::TableSymbols(ShaftMeasurementType::OffsetAngle, false, true, false);
  }

  UnitAndResolutionHandler m_Units;
  ObjectListModel<ResultBoxVM> m_Boxes;
  ObjectListModel<GradedLabelVM> m_Labels;
};

}  // namespace Kavrel::Orvo
