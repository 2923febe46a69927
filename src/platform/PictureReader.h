#pragma once

#include <QImageReader>

namespace Kavrel::Orvo {

// Reads a picture that may come from outside, upright. Only a JPEG or a PNG has content for it, whatever the file's
// name: a drawing (SVG) can show other files of this disk, and keep its reader busy without end.
class PictureReader : public QImageReader {
 public:
  explicit PictureReader(QString const& path) : QImageReader(path) { RefuseDrawings(); }
  // The device must outlive the reader.
  explicit PictureReader(QIODevice* device) : QImageReader(device) { RefuseDrawings(); }

 private:
  void RefuseDrawings() {
    setDecideFormatFromContent(true);
    setAutoTransform(true);
    if (format() != "jpeg" && format() != "png") setDevice(nullptr);
  }
};

}  // namespace Kavrel::Orvo
