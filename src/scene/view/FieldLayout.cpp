#include "scene/view/FieldLayout.h"

#include <algorithm>
#include <numeric>

namespace Kavrel::Orvo::FieldLayout {
namespace {

struct Row {
  double Y;
  QList<int> Items;
};

template <class Key>
QList<int> OrderedBy(qsizetype count, Key const& key) {
  QList<int> order(count);
  std::iota(order.begin(), order.end(), 0);
  std::ranges::stable_sort(order, {}, key);
  return order;
}

// `band` is ordered from top to bottom.
void AddRows(QList<Row>& rows, QList<int> band, QList<QPointF> const& wanted, int capacity, double pitch,
             double middle) {
  double const top = wanted[band.first()].y(), bottom = wanted[band.last()].y();
  bool const isBelow = top + bottom >= 2 * middle;
  std::ranges::stable_sort(band, {}, [&](int i) { return wanted[i].x(); });
  int const count = (band.size() + capacity - 1) / capacity;
  for (int row = 0; row < count; ++row) {
    rows << Row{isBelow ? bottom + row * pitch : top - row * pitch, {}};
    for (int i = row; i < band.size(); i += count) rows.last().Items << band[i];
  }
}

}  // namespace

QList<double> Spread(QList<double> const& wanted, double pitch, double first, double last) {
  QList<int> const order = OrderedBy(wanted.size(), [&](int i) { return wanted[i]; });
  // Neighbours that would overlap form a block. It is placed so that its members are, on average, where they should be.
  struct Block {
    double Sum;
    int Count;
    double Start() const { return Sum / Count; }
  };
  QList<Block> blocks;
  for (int k = 0; k < order.size(); ++k) {
    Block block{wanted[order[k]] - k * pitch, 1};
    while (!blocks.isEmpty() && blocks.last().Start() > block.Start()) {
      Block const before = blocks.takeLast();
      block = {block.Sum + before.Sum, block.Count + before.Count};
    }
    blocks << block;
  }
  double const lastStart = std::max(first, last - (order.size() - 1) * pitch);
  QList<double> centres(wanted.size());
  int k = 0;
  for (Block const& block : blocks)
    for (int i = 0; i < block.Count; ++i, ++k)
      centres[order[k]] = std::clamp(block.Start(), first, lastStart) + k * pitch;
  return centres;
}

QList<QPointF> Arrange(QList<QPointF> const& wanted, QSizeF size, double gap, QRectF const& area, bool mayOverflow) {
  QSizeF const pitch = size + QSizeF(gap, gap);
  int const capacity = std::max(1, static_cast<int>((area.width() + gap) / pitch.width()));
  QList<int> const downwards = OrderedBy(wanted.size(), [&](int i) { return wanted[i].y(); });

  QList<Row> rows;
  for (qsizetype start = 0, end = 0; start < downwards.size(); start = end) {
    while (end < downwards.size() && wanted[downwards[end]].y() <= wanted[downwards[start]].y() + size.height()) ++end;
    end = std::max(end, start + 1);
    AddRows(rows, downwards.mid(start, end - start), wanted, capacity, pitch.height(), area.center().y());
  }
  if (!mayOverflow && rows.size() * pitch.height() > area.height() + gap) {
    rows.clear();
    for (qsizetype start = 0; start < downwards.size(); start += capacity)
      rows << Row{wanted[downwards[start]].y(), downwards.mid(start, capacity)};
  }

  QRectF const inner = area.adjusted(size.width() / 2, size.height() / 2, -size.width() / 2, -size.height() / 2);
  double const overflow = mayOverflow ? 1e6 : 0;
  QList<double> ys;
  for (Row const& row : rows) ys << row.Y;
  ys = Spread(ys, pitch.height(), inner.top() - overflow, inner.bottom() + overflow);

  QList<QPointF> centres(wanted.size());
  for (int row = 0; row < rows.size(); ++row) {
    QList<double> xs;
    for (int const item : rows[row].Items) xs << wanted[item].x();
    xs = Spread(xs, pitch.width(), inner.left(), inner.right());
    for (int i = 0; i < xs.size(); ++i) centres[rows[row].Items[i]] = {xs[i], ys[row]};
  }
  return centres;
}

}  // namespace Kavrel::Orvo::FieldLayout
