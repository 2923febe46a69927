#pragma once

#include <QImage>

#include "reports/engine/CellValue.h"

// The sources of a report's pictures. Each returns a PictureMaker, so that decoding, scaling and encoding run on a
// worker thread. A file that cannot be read is logged and leaves its cell empty.
namespace Kavrel::Orvo {

// Photos are scaled down until their longer edge has this many pixels.
constexpr int MaxImageWidth = 800;

// A render of the scene or a graph.
PictureMaker PictureOf(QImage picture);
// A picture file at its own size, optionally mirrored.
PictureMaker PictureOfFile(QString path, bool flipX = false, bool flipY = false);
// A photo, upright and scaled down.
PictureMaker ResizeFileRef(QString physicalPath);

}  // namespace Kavrel::Orvo
