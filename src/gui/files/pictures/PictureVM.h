#pragma once

#include <QImage>
#include <memory>

#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

class ThreadHelper;

// A PNG or JPEG file, upright and scaled down, for FittedPicture to draw.
class PictureVM : public VM {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED_READONLY(QImage, Image)
  NOTIFIED_READONLY(double, AspectRatio, 1)  // width by height
  NOTIFIED_READONLY(bool, IsLoading)
  NOTIFIED_READONLY(bool, IsLoaded)
  // The file is damaged or too large.
  NOTIFIED_READONLY(bool, HasFailed)

 public:
  // Reads the file on a worker. Only the first call counts.
  void Load(ThreadHelper& background, QString const& path, QSize const& maxSize);
  // The same for one of many pictures: what the user asks for meanwhile comes first.
  void LoadPatiently(ThreadHelper& background, QString const& path, QSize const& maxSize);
  // Replaces the picture by one that is in memory.
  void Show(QImage const& image);

 private:
  bool StartLoading(QString const& path);
  void EndLoading(QImage const& image);

  std::shared_ptr<void const> const m_Exists = std::make_shared<char>();
};

}  // namespace Kavrel::Orvo
