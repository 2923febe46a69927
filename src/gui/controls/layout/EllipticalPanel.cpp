#include "gui/controls/layout/EllipticalPanel.h"

#include <QQmlEngine>
#include <QtMath>

namespace Kavrel::Orvo {

EllipticalPanel::EllipticalPanel(QQuickItem* parent) : QQuickItem(parent) {
  connect(this, &EllipticalPanel::Changed, this, &EllipticalPanel::LayoutItems);
}

EllipticalPlace* EllipticalPanel::qmlAttachedProperties(QObject* item) { return new EllipticalPlace(item); }

void EllipticalPanel::componentComplete() {
  QQuickItem::componentComplete();
  LayoutItems();
}

void EllipticalPanel::geometryChange(QRectF const& newGeometry, QRectF const& oldGeometry) {
  QQuickItem::geometryChange(newGeometry, oldGeometry);
  LayoutItems();
}

void EllipticalPanel::itemChange(ItemChange change, ItemChangeData const& data) {
  QQuickItem::itemChange(change, data);
  if (change == ItemChildAddedChange) {
    connect(data.item, &QQuickItem::widthChanged, this, &EllipticalPanel::LayoutItems);
    connect(data.item, &QQuickItem::heightChanged, this, &EllipticalPanel::LayoutItems);
    LayoutItems();
  } else if (change == ItemChildRemovedChange) {
    data.item->disconnect(this);
    LayoutItems();
  }
}

void EllipticalPanel::LayoutItems() {
  if (!isComponentComplete()) return;
  QList<QQuickItem*> items = childItems();
  items.removeIf([](QQuickItem const* item) { return item->inherits("QQuickRepeater"); });
  for (qsizetype i = 0; i < items.size(); ++i) {
    QQuickItem* const item = items[i];
    auto const* const own = qobject_cast<EllipticalPlace*>(qmlAttachedPropertiesObject<EllipticalPanel>(item, false));
    double const degrees = own && own->OwnAngle ? *own->OwnAngle - m_StartAngle - 90
                                                : m_StartAngle - 90 + static_cast<double>(i) * 360 / items.size();
    ItemAlignment const alignment = own && own->OwnAlignment ? *own->OwnAlignment : m_ItemAlignment;
    double const outwards = alignment == Outside ? 0.5 : alignment == Inside ? -0.5 : 0;
    QPointF const direction(std::cos(qDegreesToRadians(degrees)), std::sin(qDegreesToRadians(degrees)));
    item->setX(width() / 2 * (1 + direction.x()) + item->width() * (outwards * direction.x() - 0.5));
    item->setY(height() / 2 * (1 + direction.y()) + item->height() * (outwards * direction.y() - 0.5));
    item->setRotation(m_ItemsFacingCenter ? degrees + 90 : 0);
  }
}

// Does nothing while the item is not in a panel yet.
static void UpdatePanelOf(QObject const* item) {
  auto* const panel = qobject_cast<EllipticalPanel*>(qobject_cast<QQuickItem const*>(item)->parentItem());
  if (panel) panel->LayoutItems();
}

void EllipticalPlace::SetAngle(double angle) {
  OwnAngle = angle;
  Q_EMIT Changed();
  UpdatePanelOf(parent());
}

void EllipticalPlace::SetAlignment(EllipticalPanel::ItemAlignment alignment) {
  OwnAlignment = alignment;
  Q_EMIT Changed();
  UpdatePanelOf(parent());
}

}  // namespace Kavrel::Orvo
