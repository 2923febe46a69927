#pragma once

#include <QImage>

#include "gui/plot/PlotVM.h"
#include "programs/shaft/graph/TrainGraphOptions.h"
#include "programs/shaft/model/IResultAdjustSubVM.h"

namespace Kavrel::Orvo {
class Lexicon;
class UnitAndResolutionHandler;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Shaft {

// The graph of where every machine lies along the train. The setters take effect with the next UpdateResult.
class GraphResultVM : public ViewModelBase, public IResultAdjustSubVM {
  Q_OBJECT
  VIEW("Orvo/Shaft/GraphResult.qml")
  // The first coupling is measured and its distances are known. Otherwise both plots are empty.
  NOTIFIED_READONLY(bool, HasFullResult)
  // Takes the place of the plots when only the distances of a machine are missing.
  NOTIFIED_READONLY(QString, MissingDistances)
  Q_PROPERTY(bool IsSplitView READ IsSplitView NOTIFY IsSplitViewChanged)
  Q_PROPERTY(QColor BackgroundColor READ BackgroundColor CONSTANT)
  // In the split view the vertical plot, and the horizontal one.
  Q_PROPERTY(Kavrel::Orvo::PlotVM* GraphPlotModel READ GraphPlotModel CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::PlotVM* SplitGraphPlotModel READ SplitGraphPlotModel CONSTANT)

 public:
  GraphResultVM(UnitAndResolutionHandler const& units, Lexicon const& lexicon) : m_Units(units), m_Lexicon(lexicon) {}

  void SetContext(std::shared_ptr<ShaftCalcContext> ctx) override { m_Context = std::move(ctx); }
  void SetConfig(bool, bool isMirrored) override { m_Options.IsMirrored = isMirrored; }
  void SetViewMode(ViewMode viewMode) override { SetField(m_ViewMode, viewMode, "IsSplitView"); }
  // The first machine follows from SetActiveItem, which must be called after this.
  void SetVisibilityAndZoom(int, int itemCount) override { m_Options.MachineCount = itemCount; }
  // -1 highlights no coupling.
  void SetActiveItem(int selected) override;
  // (-1, -1) selects none.
  void SetSelectedFoot(int machineIndex, int footIndex);
  // Also draws the result without the simulated moves, in grey.
  bool RenderOriginalResultAsShadow = false;

  void UpdateResult();
  // The next update fits the y axes afresh.
  void CleanCatches() { m_VerticalExtremes = m_HorizontalExtremes = {}; }

  bool IsSplitView() const { return m_ViewMode == ViewMode::VH; }
  Q_SIGNAL void IsSplitViewChanged();
  static QColor BackgroundColor();
  PlotVM* GraphPlotModel() { return &m_Plot; }
  PlotVM* SplitGraphPlotModel() { return &m_SplitPlot; }

 private:
  PlotModel BuildPlot(bool isHorizontal);

  UnitAndResolutionHandler const& m_Units;
  Lexicon const& m_Lexicon;
  std::shared_ptr<ShaftCalcContext> m_Context;
  ViewMode m_ViewMode = ViewMode::V;
  TrainGraphOptions m_Options;
  // At the last fresh fit of the y axis, in system units.
  ValueRange m_VerticalExtremes, m_HorizontalExtremes;
  PlotVM m_Plot, m_SplitPlot;
};

// The whole train in one direction (V or H) for the report: 880 × 410 view units on white, at twice that many pixels.
// When only distances are missing it says so; null when there is no result. Main thread.
QImage TrainGraphImage(std::shared_ptr<ShaftCalcContext> context, ViewMode direction,
                       UnitAndResolutionHandler const& units, Lexicon const& lexicon, Icons const& icons);

}  // namespace Kavrel::Orvo::Shaft
