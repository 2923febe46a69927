#include "gui/plot/PlotView.h"

#include <QQuickWindow>

#include "gui/framework/look/EngineSingleton.h"
#include "gui/framework/look/Icons.h"
#include "gui/plot/PlotLayout.h"
#include "gui/plot/PlotPainter.h"

namespace Kavrel::Orvo {

PlotView::PlotView(QQuickItem* parent) : QQuickPaintedItem(parent) {
  connect(this, &QQuickItem::widthChanged, this, &PlotView::Redraw);
  connect(this, &QQuickItem::heightChanged, this, &PlotView::Redraw);
  // The frame's scale follows the window's size.
  connect(this, &QQuickItem::windowChanged, this, [this](QQuickWindow* window) {
    if (!window) return;
    connect(window, &QWindow::widthChanged, this, &PlotView::Redraw, Qt::UniqueConnection);
    connect(window, &QWindow::heightChanged, this, &PlotView::Redraw, Qt::UniqueConnection);
  });
}

void PlotView::SetVM(PlotVM* vm) {
  if (vm == m_VM) return;
  if (m_VM) m_VM->disconnect(this);
  m_VM = vm;
  if (vm) {
    connect(vm, &PlotVM::invalidated, this, &PlotView::Redraw);
    connect(vm, &QObject::destroyed, this, &PlotView::Redraw);
  }
  Redraw();
  Q_EMIT vmChanged();
}

void PlotView::Redraw() {
  polish();
  update();
}

void PlotView::updatePolish() {
  if (QQmlEngine* const engine = qmlEngine(this)) m_Icons = Provided<Icons>(engine);
  // The frame scales its content to the screen; the picture must have the screen's pixels.
  if (window()) setTextureSize((mapRectToScene(boundingRect()).size() * window()->devicePixelRatio()).toSize());
  if (!m_VM) return;
  QRectF const area = PlotLayout(m_VM->Model, size()).PlotArea;
  if (std::exchange(m_PlotArea, area) != area) Q_EMIT plotAreaChanged();
  m_VM->Updated(area);
}

// May run on the render thread, while the main thread waits.
void PlotView::paint(QPainter* painter) {
  if (m_VM) PaintPlot(*painter, m_VM->Model, PlotLayout(m_VM->Model, size()), m_Icons);
}

}  // namespace Kavrel::Orvo
