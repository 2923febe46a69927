#include "gui/files/pictures/PictureVM.h"

#include <QPointer>

#include "foundation/ThreadHelper.h"
#include "platform/PictureReader.h"

namespace Kavrel::Orvo {
namespace {

QImage ReadPicture(QString const& path, QSize const& maxSize) {
  PictureReader reader(path);
  // A JPEG is scaled while it is decoded, and needs less memory: phones take up to 200 megapixels.
  qint64 const maxPixels = reader.format() == "jpeg" ? 210'000'000 : 30'000'000;
  QSize const size = reader.size();
  if (size.isEmpty() || qint64{size.width()} * size.height() > maxPixels) return {};
  if (size.boundedTo(maxSize) != size) {
    reader.setScaledSize(size.scaled(maxSize, Qt::KeepAspectRatio).expandedTo({1, 1}));
  }
  return reader.read();
}

}  // namespace

void PictureVM::Load(ThreadHelper& background, QString const& path, QSize const& maxSize) {
  if (!StartLoading(path)) return;
  background.RunAsync([path, maxSize] { return ReadPicture(path, maxSize); },
                      [self = QPointer(this)](QImage const& image) {
                        if (self) self->EndLoading(image);
                      });
}

void PictureVM::LoadPatiently(ThreadHelper& background, QString const& path, QSize const& maxSize) {
  if (!StartLoading(path)) return;
  background.RunPatiently(
      m_Exists, [path, maxSize] { return ReadPicture(path, maxSize); },
      [self = QPointer(this)](QImage const& image) {
        if (self) self->EndLoading(image);
      });
}

bool PictureVM::StartLoading(QString const& path) {
  if (path.isEmpty() || IsLoading() || IsLoaded() || HasFailed()) return false;
  SetIsLoading(true);
  return true;
}

void PictureVM::EndLoading(QImage const& image) {
  Show(image);
  SetHasFailed(image.isNull());
  SetIsLoading(false);
}

void PictureVM::Show(QImage const& image) {
  if (!image.isNull()) SetAspectRatio(static_cast<double>(image.width()) / image.height());
  SetImage(image);
  SetIsLoaded(!image.isNull());
}

}  // namespace Kavrel::Orvo
