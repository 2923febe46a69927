#pragma once

#include "gui/files/pictures/PictureVM.h"

namespace Kavrel::Orvo {

struct FileServices;

// Shows a picture file.
class ImagePopup : public ViewModelBase {
  Q_OBJECT
  Q_CLASSINFO("View", "Orvo/Files/ImagePopupView.qml")
  QML_ELEMENT
  QML_UNCREATABLE("ShowImageInPopup makes it")
  Q_PROPERTY(Kavrel::Orvo::PictureVM* Photo READ GetPhoto CONSTANT)
  NOTIFIED_READONLY(QString, FullPath)
  NOTIFIED_READONLY(QString, FileName)

 public:
  static constexpr char const* MODULE = "ImagePopup";

  ImagePopup(FileServices const& services, QString const& path);

  PictureVM Photo;

 private:
  PictureVM* GetPhoto() { return &Photo; }
};

void ShowImageInPopup(FileServices const& services, QString const& path);

}  // namespace Kavrel::Orvo
