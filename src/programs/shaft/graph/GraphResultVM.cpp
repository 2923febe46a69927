/*
 * Turns the context and the options into one plot, two plots or a message. The setters only store
 * their values; UpdateResult then decides what can be shown and has BuildPlot make the plot for
 * each direction. TrainGraphImage runs the same steps on a temporary object and paints the outcome
 * into an image.
 */
#include "programs/shaft/graph/GraphResultVM.h"

#include <QPainter>

#include "foundation/texts/Lexicon.h"
#include "foundation/types/ColorConstants.h"
#include "gui/plot/PlotPainter.h"
#include "platform/CompositeFormat.h"
#include "programs/shaft/graph/TrainGraphBuilder.h"
#include "programs/shaft/model/ShaftMachine.h"

namespace Kavrel::Orvo::Shaft {

QColor GraphResultVM::BackgroundColor() { return ColorConstants::BackgroundLight; }

void GraphResultVM::SetActiveItem(int selected) {
  m_Options.SelectedCoupling = selected;
  int const lastMachine = m_Context ? static_cast<int>(m_Context->Machines().size()) - 1 : 0;
  bool const follows = m_Options.MachineCount == 2 || m_Options.MachineCount == 3;
  // With two or three machines in view, the first one follows the selection: 2 gives machine 1,
  // while 0 and -1 give machine 0. Other counts start at machine 0. The upper limit comes from the
  // context, which must therefore be set before.
  m_Options.FirstMachine = follows ? std::max(0, std::min(selected - 1, lastMachine)) : 0;
}

void GraphResultVM::SetSelectedFoot(int machineIndex, int footIndex) {
  m_Options.SelectedFootMachine = machineIndex;
  m_Options.SelectedFoot = footIndex;
}

void GraphResultVM::UpdateResult() {
  m_Options.WithShadow = RenderOriginalResultAsShadow;
  // Must come first, as the steps below read HasFullResult. It also guarantees BuildPlot a
  // context.
  SetHasFullResult(m_Context && TrainGraphBuilder::HasFullResult(*m_Context));
  bool const needsDistances = !HasFullResult() && m_Context && TrainGraphBuilder::IsFirstMeasured(*m_Context);
  SetMissingDistances(needsDistances
                          ? Format(m_Lexicon["ResultPage_GraphNeedsDistances"], m_Context->Machines()[1].Meta->Label)
                          : QString());
  // In the split view this is the vertical plot. An empty model clears what was shown before.
  m_Plot.Show(HasFullResult() ? BuildPlot(m_ViewMode == ViewMode::H) : PlotModel());
  m_SplitPlot.Show(HasFullResult() && IsSplitView() ? BuildPlot(true) : PlotModel());
}

PlotModel GraphResultVM::BuildPlot(bool isHorizontal) {
  MachineTrainPlotModel plot(m_Units, isHorizontal, m_Options.FirstMachine);
  plot.Background = BackgroundColor();
  if (IsSplitView()) plot.Legend.Title = m_Lexicon[isHorizontal ? "Horizontal_Short" : "Vertical_Short"];
  // Each direction has its own extremes, so the two y axes are fitted independently.
  TrainGraphBuilder(*m_Context, m_Options, plot)
      .SetFullResult(IsSplitView(), isHorizontal ? m_HorizontalExtremes : m_VerticalExtremes);
  // Moves out only the PlotModel part. The lists of machines and annotations that helped to build
  // it end here.
  return static_cast<PlotModel&&>(plot);
}

QImage TrainGraphImage(std::shared_ptr<ShaftCalcContext> context, ViewMode direction,
                       UnitAndResolutionHandler const& units, Lexicon const& lexicon, Icons const& icons) {
  if (!context) return {};
  GraphResultVM graph(units, lexicon);
  // Reads the number of machines before the context is moved away in the next step.
  graph.SetVisibilityAndZoom(0, static_cast<int>(context->Machines().size()));
  graph.SetContext(std::move(context));
  graph.SetActiveItem(-1);
  graph.SetViewMode(direction);
  graph.UpdateResult();
  constexpr QSize Size(880, 410);
  if (!graph.MissingDistances().isEmpty()) {
    // Painted directly at 1760 × 820 pixels, so the font is doubled too. PlotToImage below takes
    // the factor as an argument.
    QImage image(2 * Size, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setFont(PlotFont(2 * 20));
    painter.setPen(ColorConstants::Ink);
    painter.drawText(image.rect(), Qt::AlignCenter, graph.MissingDistances());
    return image;
  }
  if (!graph.HasFullResult()) return {};
  PlotModel& plot = graph.GraphPlotModel()->Model;
  // Only now, because BuildPlot has set the background of the view.
  plot.Background = Qt::white;
  return PlotToImage(plot, Size, &icons, 2);
}

}  // namespace Kavrel::Orvo::Shaft
