#pragma once

#include <QImageReader>

namespace Kavrel::Orvo {

// Reads a picture that may come from outside, upright and in sRGB, without a colour profile. Only a JPEG or a PNG has
// content for it, whatever the file's name: a drawing (SVG) can show other files of this disk, and keep its reader busy
// without end. So can a JPEG with thousands of scans, which has no content either.
class PictureReader : public QImageReader {
 public:
  explicit PictureReader(QString const& path) : QImageReader(path) { RefuseOthers(); }
  // The device must outlive the reader.
  explicit PictureReader(QIODevice* device) : QImageReader(device) { RefuseOthers(); }

  QImage read();

 private:
  void RefuseOthers();
};

}  // namespace Kavrel::Orvo
