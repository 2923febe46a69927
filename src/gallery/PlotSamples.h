#pragma once

#include <QQmlEngine>

#include "gui/plot/graphs/AnimatedLinearGraph.h"
#include "gui/plot/graphs/GraphWidgetVM.h"

namespace Kavrel::Orvo {

// A plot of each kind, with made-up values.
class PlotSamples : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  // Lines, columns, a tolerance band, a long recording.
  Q_PROPERTY(QVariantList Graphs READ Graphs CONSTANT)
  // Styled with annotations, areas over time, live.
  Q_PROPERTY(QVariantList Plots READ Plots CONSTANT)

 public:
  explicit PlotSamples(UnitAndResolutionHandler const& units);
  static PlotSamples* create(QQmlEngine* engine, QJSEngine*);

 private:
  QVariantList Graphs() {
    return {QVariant::fromValue(&m_Lines), QVariant::fromValue(&m_Columns), QVariant::fromValue(&m_Band),
            QVariant::fromValue(&m_Long)};
  }
  QVariantList Plots() {
    return {QVariant::fromValue(&m_Styled), QVariant::fromValue(&m_Trend), QVariant::fromValue(&m_Live)};
  }

  GraphWidgetVM m_Lines, m_Columns, m_Band, m_Long;
  PlotVM m_Styled, m_Trend;
  SoftfootAnimatedLinearGraph m_Live{-0.25, 0.5};
};

}  // namespace Kavrel::Orvo
