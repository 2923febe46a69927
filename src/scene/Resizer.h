#pragma once

#include "scene/SceneContent.h"

namespace Kavrel::Orvo {

// Three sizes of a marker, between which it moves smoothly.
struct Resizer {
  enum class Size { Small, Normal, Large };

  float ResizeTime = 0.3f;  // seconds
  float SmallScale = 1;
  QVector3D SmallPosition{};
  float LargeScale = 1;
  QVector3D LargePosition{};

  SceneObject Apply(SceneObject normal, Size size) const {
    if (size != Size::Normal) {
      normal.Place.Scale *= size == Size::Large ? LargeScale : SmallScale;
      normal.Place.Position += size == Size::Large ? LargePosition : SmallPosition;
    }
    normal.MoveTime = ResizeTime;
    return normal;
  }
};

}  // namespace Kavrel::Orvo
