#pragma once

#include <QList>
#include <QRectF>

// Places items of one size so that they do not overlap, each as near as possible to its wanted position.
namespace Kavrel::Orvo::FieldLayout {

// Centres between `first` and `last`, at least `pitch` apart and in the order of the wanted ones.
QList<double> Spread(QList<double> const& wanted, double pitch, double first, double last);

// Centres in rows. Items of about the same height share a row; a row that is too long gets more rows, away from the
// area's middle. All are inside the area, unless `mayOverflow` lets rows pass its top and bottom.
QList<QPointF> Arrange(QList<QPointF> const& wanted, QSizeF size, double gap, QRectF const& area,
                       bool mayOverflow = false);

}  // namespace Kavrel::Orvo::FieldLayout
