#include "gui/framework/look/Sizes.h"

#include <algorithm>

#include "gui/framework/look/EngineSingleton.h"

namespace Kavrel::Orvo {

Sizes* Sizes::create(QQmlEngine* engine, QJSEngine*) { return Provided<Sizes>(engine); }

void Sizes::SetActualScreenSize(QSizeF const& pixels) {
  if (pixels.isEmpty()) return;
  double const scale = std::min(pixels.width() / 1280, pixels.height() / 800);
  SetScreenWidth(pixels.width() / scale);
  SetScreenHeight(pixels.height() / scale);
  SetActualScreenHeight(pixels.height());
  SetActualScreenWidth(pixels.width());
  Q_EMIT ActualScreenWidthChanged();  // also for PixelsPerUnit, which may change with the height alone
}

QPointF Sizes::ApplyScreenScalingFactors(double x, double y) const { return QPointF(x, y) / PixelsPerUnit(); }

}  // namespace Kavrel::Orvo
