#pragma once

#include <QImage>
#include <memory>

#include "scene/SceneContent.h"

namespace Kavrel::Orvo {

// Draws pictures of scenes for reports, without a window and within the call. Main thread only.
class ImageGenerator {
 public:
  static constexpr char const* MODULE = "ImageGenerator";
  static constexpr QSize DefaultSize{512, 256};
  // Pixels for each unit of the requested size, so that a picture is sharp on paper.
  static constexpr int Sharpness = 3;
  enum class Background { Transparent, White };

  ImageGenerator();
  ~ImageGenerator();

  // An empty size means DefaultSize. Without OpenGL it logs a line and returns a null image.
  QImage Generate(SceneContent const& content, QSize size = {}, Background background = Background::Transparent);

 private:
  class Renderer;
  std::unique_ptr<Renderer> m_Renderer;
};

}  // namespace Kavrel::Orvo
