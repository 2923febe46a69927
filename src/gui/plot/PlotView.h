#pragma once

#include <QPointer>
#include <QQuickPaintedItem>

#include "gui/plot/PlotVM.h"

namespace Kavrel::Orvo {

// Draws a plot: PlotView { vm: root.vm.FittingModel }. It is blank without one.
class PlotView : public QQuickPaintedItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Kavrel::Orvo::PlotVM* vm READ GetVM WRITE SetVM NOTIFY vmChanged)
  Q_PROPERTY(QRectF plotArea MEMBER m_PlotArea NOTIFY plotAreaChanged)

 public:
  explicit PlotView(QQuickItem* parent = nullptr);

  PlotVM* GetVM() const { return m_VM; }
  void SetVM(PlotVM* vm);
  void paint(QPainter* painter) override;

  Q_SIGNAL void vmChanged();
  Q_SIGNAL void plotAreaChanged();

 private:
  void Redraw();
  void updatePolish() override;

  QPointer<PlotVM> m_VM;
  QRectF m_PlotArea;
  Icons const* m_Icons = nullptr;
};

}  // namespace Kavrel::Orvo
